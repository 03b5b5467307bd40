import {
  createCipheriv,
  createDecipheriv,
  createHash,
  createHmac,
  randomBytes,
  timingSafeEqual,
} from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";

const ivLength = 12;
const tagLength = 16;

/** A secret that only comes back from people; the database keeps its fingerprint. */
export function newToken(): string {
  return randomBytes(32).toString("base64url");
}

/** What the database keeps of a secret with enough randomness of its own. */
export function fingerprint(secret: string): string {
  return createHash("sha256").update(secret).digest("hex");
}

/** Compares secrets without telling by the time it takes how much of them fits. */
export function isSameSecret(one: string, other: string): boolean {
  return timingSafeEqual(
    createHash("sha256").update(one).digest(),
    createHash("sha256").update(other).digest(),
  );
}

/** Seals a text under a key of 32 bytes. */
export function sealWith(key: Buffer, text: string): string {
  const iv = randomBytes(ivLength);
  const cipher = createCipheriv("aes-256-gcm", key, iv);
  const sealed = Buffer.concat([iv, cipher.update(text, "utf8"), cipher.final(), cipher.getAuthTag()]);
  return sealed.toString("base64url");
}

/** The sealed text, or null when it was not sealed under this key. */
export function openWith(key: Buffer, sealed: string): string | null {
  const bytes = Buffer.from(sealed, "base64url");
  if (bytes.length < ivLength + tagLength) return null;
  try {
    const cipher = createDecipheriv("aes-256-gcm", key, bytes.subarray(0, ivLength), {
      authTagLength: tagLength,
    });
    cipher.setAuthTag(bytes.subarray(-tagLength));
    const text = [cipher.update(bytes.subarray(ivLength, -tagLength)), cipher.final()];
    return Buffer.concat(text).toString("utf8");
  } catch {
    return null;
  }
}

/** Seals, under the server's own key, what must be read back later. */
export class ServerKey {
  #key: Buffer;

  /** Reads the key from the data folder, or makes it at the first start. */
  constructor(dataFolder: string) {
    const path = join(dataFolder, "server.key");
    if (!existsSync(path)) writeFileSync(path, randomBytes(32), { mode: 0o600, flush: true });
    this.#key = readFileSync(path);
    if (this.#key.length !== 32) throw new Error(`${path} is damaged. Restore it from a backup.`);
  }

  seal(text: string): string {
    return sealWith(this.#key, text);
  }

  /** The sealed text, or null when it was not sealed here. */
  open(sealed: string): string | null {
    return openWith(this.#key, sealed);
  }

  /** A fingerprint of a short secret, of no use to someone who holds only the database. */
  keyedFingerprint(secret: string): string {
    return createHmac("sha256", this.#key).update(secret).digest("hex");
  }
}
