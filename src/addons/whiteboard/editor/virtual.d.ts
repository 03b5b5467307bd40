/** The code of the thread that cuts fonts, put here by the build. */
declare module "virtual:font-cutter" {
  const code: string;
  // biome-ignore lint/style/noDefaultExport: the shape of a text that is imported
  export default code;
}
