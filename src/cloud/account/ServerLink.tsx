import { openLink } from "../../api/links.ts";
import { serverBaseUrl, webOrigin } from "../../platform/serverAddress.ts";

/** A link to a page of the server that leaves the interface where it is. */
export function ServerLink({ path, children }: { path: string; children: string }) {
  const address = `${serverBaseUrl() || webOrigin()}${path}`;
  return (
    <a
      href={address}
      className="link-button"
      onClick={(event) => {
        event.preventDefault();
        void openLink(address);
      }}
    >
      {children}
    </a>
  );
}
