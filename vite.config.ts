import babel from "@rolldown/plugin-babel";
import react, { reactCompilerPreset } from "@vitejs/plugin-react";
import { defineConfig } from "vite";

/** Where the server listens while the development server stands in front of it. */
const serverPort = Number(process.env.RUVEL_PORT ?? 8081);
const devPort = Number(process.env.RUVEL_DEV_PORT ?? 8080);
const toServer = { target: `http://127.0.0.1:${serverPort}`, changeOrigin: false };

export default defineConfig({
  plugins: [react(), babel({ presets: [reactCompilerPreset()] })],
  build: {
    outDir: "web",
    target: "es2022",
    rolldownOptions: {
      input: { index: "index.html", terms: "terms.html", privacy: "privacy.html", download: "download.html" },
    },
  },
  server: {
    port: devPort,
    strictPort: true,
    proxy: {
      "/api": toServer,
      "/s/": toServer,
      "/share/": toServer,
      "/feeds/": toServer,
      "/addons/": toServer,
      "/download/": toServer,
    },
  },
});
