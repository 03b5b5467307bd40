import { useEffect, useState } from "react";
import { appVersion, compareVersions } from "../../platform/appVersion.ts";
import { serverBaseUrl } from "../../platform/serverAddress.ts";
import { keepLocalEntry, readLocalEntry } from "../../store/device/localEntries.ts";
import { Button } from "../../ui/Button.tsx";
import { Dialog } from "../../ui/dialog/Dialog.tsx";

const laterKey = "ruvel-android-update-later";

/** The newer version that the server has for this phone, unless the person put that one off. */
async function findUpdate(server: string): Promise<string | null> {
  const answer = await fetch(`${server}/api/app/android`);
  const { version } = answer.ok ? ((await answer.json()) as { version?: unknown }) : {};
  const isWanted =
    typeof version === "string" &&
    compareVersions(version, appVersion) > 0 &&
    readLocalEntry(laterKey) !== version;
  return isWanted ? version : null;
}

/** Offers the next version of the Android app, which comes from the person's own server. */
export function AndroidUpdatePrompt() {
  const server = serverBaseUrl();
  const [version, setVersion] = useState<string | null>(null);
  useEffect(() => {
    let isShown = true;
    if (server) {
      findUpdate(server).then(
        (found) => isShown && setVersion(found),
        // Without an answer there is nothing to offer.
        () => {},
      );
    }
    return () => {
      isShown = false;
    };
  }, [server]);

  if (!version) return null;
  const putOff = () => {
    keepLocalEntry(laterKey, version);
    setVersion(null);
  };
  return (
    <Dialog
      title="Update Ruvel"
      width={380}
      onClose={putOff}
      footer={
        <>
          <Button onClick={putOff}>Later</Button>
          <Button variant="primary" onClick={() => window.location.assign(`${server}/download/android`)}>
            Update
          </Button>
        </>
      }
    >
      <p>{`Version ${version} is ready. Your notes stay as they are.`}</p>
    </Dialog>
  );
}
