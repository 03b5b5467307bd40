/** The version that people see, and that reports to the Ruvel team carry. */
export const appVersion = "1.88.1";

/** Above 0 when the first version is newer. Three numbers count; a missing or unreadable one is 0. */
export function compareVersions(one: string, other: string): number {
  const parts = (version: string) => version.split(".").map((part) => Number.parseInt(part, 10) || 0);
  const [ones, others] = [parts(one), parts(other)];
  const steps = [0, 1, 2].map((index) => (ones[index] ?? 0) - (others[index] ?? 0));
  return steps.find((step) => step !== 0) ?? 0;
}
