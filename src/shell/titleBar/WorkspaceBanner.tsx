import { CloudOff, Eye, Lock, TriangleAlert } from "lucide-react";
import { Banner } from "../../ui/Banner.tsx";
import { Button } from "../../ui/Button.tsx";
import { type BannerInputs, workspaceNews } from "./workspaceNews.ts";
import "./workspaceBanner.css";

const icons = { locked: Lock, viewOnly: Eye, offline: CloudOff, failed: TriangleAlert };

/** One line under the title bar when the workspace's copy on the server needs the person's attention. */
export function WorkspaceBanner(inputs: BannerInputs) {
  const news = workspaceNews(inputs);
  if (!news) return null;
  const isWarning = news.kind === "offline" || news.kind === "failed";
  return (
    <div className="workspace-banner" data-tone={isWarning ? "warn" : "info"}>
      <Banner
        icon={icons[news.kind]}
        actions={news.kind === "locked" && <Button onClick={inputs.onUnlock}>Unlock</Button>}
      >
        {news.text}
      </Banner>
    </div>
  );
}
