/** The failure's own words, or others when it has none. */
export function failureText(error: unknown, otherwise: string): string {
  return (error instanceof Error && error.message) || otherwise;
}
