import type { ComponentType } from "react";
import type { Block, BlockType } from "../../model/records.ts";
import type { BlockKindProps } from "../../seams/blockProps.ts";
import { slots } from "../../seams/slots.ts";

type BlockOf<Type extends BlockType> = Extract<Block, { type: Type }>;
type KindComponent = ComponentType<BlockKindProps<never>>;

const kindComponents = new Map<BlockType, KindComponent>();

/** Says which component shows a kind of block. */
export function registerBlockKind<Type extends BlockType>(
  type: Type,
  component: ComponentType<BlockKindProps<BlockOf<Type>>>,
): void {
  kindComponents.set(type, component as KindComponent);
}

const lateKinds: { [Type in BlockType]?: { value?: unknown } } = {
  database: slots.database,
  view: slots.linkedView,
  addon: slots.addonBlock,
};

export function blockKindComponent(type: BlockType): ComponentType<BlockKindProps> | undefined {
  const component = lateKinds[type]?.value ?? kindComponents.get(type);
  return component as ComponentType<BlockKindProps> | undefined;
}
