/** What goes into the workspace and out of it: moving pages to other workspaces, backups, imports. */
export const exchangeTexts: Record<string, string> = {
  "Put back": "إرجاع الصفحة",
};
