import type { Id } from "../../src/api/contract/records.ts";
import { ApiError } from "../frame/apiError.ts";
import type { App, ServerContext } from "../frame/context.ts";
import { pathPart } from "../frame/requests.ts";
import { newToken } from "../frame/secrets.ts";

const largestPicture = 100_000;
const jpegStart = Buffer.from([0xff, 0xd8, 0xff]);

/** The bytes of a JPEG picture's data address; null for anything else. */
function pictureBytes(address: string): Buffer | null {
  const [, base64] = /^data:image\/jpeg;base64,([A-Za-z0-9+/]+={0,2})$/.exec(address) ?? [];
  const bytes = Buffer.from(base64 ?? "", "base64");
  return bytes.subarray(0, 3).equals(jpegStart) ? bytes : null;
}

/**
 * Where devices fetch the picture with a key, once for as long as it stays: records that name it are small
 * and can be fetched anew after every change. Whoever has a record may see its pictures, so that the key in
 * the address is all that is asked for.
 */
export function avatarAddress(key: string | null): { avatar?: string } {
  return key ? { avatar: `/api/avatars/${key}` } : {};
}

/** Gives an account a picture, as a data address, or takes it away. */
export function setAvatar({ db }: ServerContext, userId: Id, picture: string | null): void {
  if (picture !== null && (pictureBytes(picture)?.length ?? largestPicture) >= largestPicture) {
    throw new ApiError("not_a_picture");
  }
  const key = picture === null ? null : newToken();
  db.transaction(() => {
    db.prepare("DELETE FROM avatars WHERE user = ?").run(userId);
    if (key)
      db.prepare("INSERT INTO avatars (key, user, picture) VALUES (?, ?, ?)").run(key, userId, picture);
    db.prepare("UPDATE users SET avatar = ? WHERE id = ?").run(key, userId);
  })();
}

export function addAvatarRoutes(app: App, { db }: ServerContext): void {
  app.get("/api/avatars/:key", (request) => {
    const picture = db
      .prepare<[string], string>("SELECT picture FROM avatars WHERE key = ?")
      .pluck()
      .get(pathPart(request, "key"));
    const bytes = picture === undefined ? null : pictureBytes(picture);
    if (!bytes) throw new ApiError("not_found");
    return request.body(bytes as Uint8Array<ArrayBuffer>, 200, {
      "Content-Type": "image/jpeg",
      "Content-Security-Policy": "sandbox; default-src 'none'",
      "Cache-Control": "private, max-age=31536000, immutable",
    });
  });
}
