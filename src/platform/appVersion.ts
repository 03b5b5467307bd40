/** The version that people see, and that reports to the Ruvel team carry. */
export const appVersion = "1.88.1";
