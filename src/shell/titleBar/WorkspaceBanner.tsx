import { Cloud, CloudOff, Eye, Lock, TriangleAlert } from "lucide-react";
import { Banner } from "../../ui/Banner.tsx";
import { Button } from "../../ui/Button.tsx";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { type BannerInputs, workspaceNews } from "./workspaceNews.ts";
import "./workspaceBanner.css";

const UnsentWords = lazyPart(() => import("./UnsentWords.tsx").then((file) => file.UnsentWords));

/** Those that the sidebar and the title bar bring along anyway. */
const icons = {
  outdated: TriangleAlert,
  full: TriangleAlert,
  locked: Lock,
  viewOnly: Eye,
  offline: CloudOff,
  coming: Cloud,
  failed: TriangleAlert,
};

/** Whoever reads further down, or writes, has the words stay where they are while news comes and goes above them. */
function keepWords(news: HTMLElement | null) {
  const height = news?.offsetHeight ?? 0;
  const scroll = (by: number) => {
    const page = document.querySelector(".page-scroll");
    if (page?.scrollTop || page?.contains(document.activeElement)) page.scrollTop += by;
  };
  scroll(height);
  return () => scroll(-height);
}

/** One line under the title bar when the notes, or their copy on the server, need the person's attention. */
export function WorkspaceBanner(inputs: BannerInputs) {
  const news = workspaceNews(inputs);
  if (!news) return null;
  const isWarning = !["locked", "viewOnly", "coming"].includes(news.kind);
  return (
    <div
      ref={keepWords}
      className="workspace-banner"
      data-tone={isWarning ? "warn" : "info"}
      data-passing={news.kind === "offline" || undefined}
    >
      <Banner
        icon={icons[news.kind]}
        actions={
          (news.kind === "locked" && (
            <Button onClick={inputs.onUnlock}>{inputs.team?.encrypted ? "Unlock" : "Notes password"}</Button>
          )) ||
          (news.kind === "outdated" && <Button onClick={() => window.location.reload()}>Reload</Button>)
        }
      >
        {news.text}
        {news.kind === "viewOnly" && inputs.syncState === "readonly" && inputs.syncDetail && <UnsentWords />}
      </Banner>
    </div>
  );
}
