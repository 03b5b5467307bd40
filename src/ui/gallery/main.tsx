import { createRoot } from "react-dom/client";
import { startLocalization } from "../../i18n/startLocalization.ts";
import "../base.css";
import { Gallery } from "./Gallery.tsx";

await startLocalization();
createRoot(document.getElementById("root") as HTMLElement).render(<Gallery />);
