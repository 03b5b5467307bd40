import type { ReactNode } from "react";
import type { IconComponent } from "./Button.tsx";
import "./notice.css";

/** A lasting condition that the person should know of, at the top of what it concerns. */
export function Banner({
  icon: Icon,
  children,
  actions,
}: {
  icon: IconComponent;
  children: ReactNode;
  actions?: ReactNode;
}) {
  return (
    <div role="status" className="banner">
      <Icon size={16} />
      <span className="banner-text">{children}</span>
      {actions}
    </div>
  );
}
