import { CloudDownload, CloudOff, Eye, Lock, RotateCw, TriangleAlert } from "lucide-react";
import { Banner } from "../../ui/Banner.tsx";
import { Button } from "../../ui/Button.tsx";
import { type BannerInputs, workspaceNews } from "./workspaceNews.ts";
import "./workspaceBanner.css";

const icons = {
  outdated: RotateCw,
  full: TriangleAlert,
  locked: Lock,
  viewOnly: Eye,
  offline: CloudOff,
  coming: CloudDownload,
  failed: TriangleAlert,
};

/** One line under the title bar when the notes, or their copy on the server, need the person's attention. */
export function WorkspaceBanner(inputs: BannerInputs) {
  const news = workspaceNews(inputs);
  if (!news) return null;
  const isWarning = !["locked", "viewOnly", "coming"].includes(news.kind);
  return (
    <div
      className="workspace-banner"
      data-tone={isWarning ? "warn" : "info"}
      data-passing={news.kind === "offline" || undefined}
    >
      <Banner
        icon={icons[news.kind]}
        actions={
          (news.kind === "locked" && <Button onClick={inputs.onUnlock}>Unlock</Button>) ||
          (news.kind === "outdated" && <Button onClick={() => window.location.reload()}>Reload</Button>)
        }
      >
        {news.text}
      </Banner>
    </div>
  );
}
