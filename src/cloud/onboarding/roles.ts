/*
 * Holds the labels and descriptions of the roles, the list that the invite form offers, and the
 * test for who manages a workspace.
 */
import type { Role } from "../../api/contract/records.ts";

/** What each role is called, and what it may do. */
export const roleTexts: Record<Role, { label: string; description: string }> = {
  owner: { label: "Owner", description: "Full control of the workspace" },
  admin: { label: "Admin", description: "Manages members and the workspace" },
  member: { label: "Member", description: "Can edit every page" },
  viewer: { label: "Viewer", description: "Can read every page" },
};

/**
 * Leaves out the owner. The literals are kept, so the type of a chosen role is these three and not
 * the whole of Role.
 */
export const invitableRoles = ["admin", "member", "viewer"] as const satisfies readonly Role[];

export function isManagerRole(role: Role): boolean {
  return role === "owner" || role === "admin";
}
