import { ApiError } from "../../api/apiError.ts";
import type { Vault } from "../../api/contract/records.ts";
import { exportNotesKey, importNotesKey, openBytes, sealBytes } from "../../api/sealing.ts";
import { type Bytes, base64ToBytes, bytesToBase64, bytesToHex, randomBytes } from "../../model/bytes.ts";

/*
 * The notes key is random and sealed twice: under the notes password and under a backup code. The
 * server keeps both seals and a proof for each secret, never a secret itself.
 */

/** Rounds of new vaults; a stored vault carries its own number. */
const newVaultIterations = 600_000;
const vaultLabel = "ruvel/vault/notes-key";

/** The password or backup code does not open the vault. */
export class WrongSecretError extends Error {
  override readonly name = "WrongSecretError";
}

export interface OpenedVault {
  key: CryptoKey;
  /** What the server checks in place of the secret. */
  proof: string;
}

export interface CreatedVault extends OpenedVault {
  record: Vault;
  /** Shown to the person once. */
  backupCode: string;
  backupProof: string;
}

/** Browsers offer cryptography only to pages that came over a secure connection. */
function requireCryptography(): void {
  if (crypto.subtle) return;
  throw new ApiError(
    400,
    "Private notes need a secure connection. Open Ruvel at an address that begins with https.",
    "insecure_address",
  );
}

export async function deriveVaultKeys(
  secret: string,
  salt: Bytes,
  iterations: number,
): Promise<{ wrap: CryptoKey; proof: string }> {
  requireCryptography();
  const text = new TextEncoder().encode(secret.normalize("NFC"));
  const material = await crypto.subtle.importKey("raw", text, "PBKDF2", false, ["deriveBits"]);
  const method = { name: "PBKDF2", hash: "SHA-256", salt, iterations };
  const derived = new Uint8Array(await crypto.subtle.deriveBits(method, material, 512));
  const wrap = await crypto.subtle.importKey("raw", derived.subarray(0, 32), "AES-GCM", false, [
    "encrypt",
    "decrypt",
  ]);
  return { wrap, proof: bytesToHex(derived.subarray(32)) };
}

export async function wrapNotesKey(
  key: CryptoKey,
  secret: string,
  salt: Bytes,
  iterations: number,
): Promise<{ sealed: string; proof: string }> {
  const { wrap, proof } = await deriveVaultKeys(secret, salt, iterations);
  const raw = base64ToBytes(await exportNotesKey(key));
  return { sealed: bytesToBase64(await sealBytes(wrap, raw, vaultLabel)), proof };
}

export async function unwrapNotesKey(
  sealed: string,
  secret: string,
  salt: string,
  iterations: number,
): Promise<OpenedVault> {
  const { wrap, proof } = await deriveVaultKeys(secret, base64ToBytes(salt), iterations);
  const raw = await openBytes(wrap, base64ToBytes(sealed), vaultLabel).catch(() => {
    throw new WrongSecretError("This does not open the notes");
  });
  return { key: await importNotesKey(raw), proof };
}

/** A vault for a new notes key, or for the given one when only the secrets change. */
export async function createVault(password: string, existing?: CryptoKey): Promise<CreatedVault> {
  requireCryptography();
  const key = existing ?? (await importNotesKey(randomBytes(32)));
  const [salt, backupSalt, backupCode] = [randomBytes(16), randomBytes(16), makeBackupCode()];
  const [main, backup] = await Promise.all([
    wrapNotesKey(key, password, salt, newVaultIterations),
    wrapNotesKey(key, normalizeBackupCode(backupCode), backupSalt, newVaultIterations),
  ]);
  const record: Vault = {
    v: 1,
    iterations: newVaultIterations,
    salt: bytesToBase64(salt),
    sealed: main.sealed,
    backupSalt: bytesToBase64(backupSalt),
    backupSealed: backup.sealed,
  };
  return { key, record, proof: main.proof, backupCode, backupProof: backup.proof };
}

export function unlockVaultWithPassword(vault: Vault, password: string): Promise<OpenedVault> {
  return unwrapNotesKey(vault.sealed, password, vault.salt, vault.iterations);
}

export function unlockVaultWithBackupCode(vault: Vault, code: string): Promise<OpenedVault> {
  return unwrapNotesKey(vault.backupSealed, normalizeBackupCode(code), vault.backupSalt, vault.iterations);
}

/** Such as "1A2B3-C4D5E-F6071-8293A". */
export function makeBackupCode(): string {
  const digits = bytesToHex(randomBytes(10)).toUpperCase();
  return (digits.match(/.{5}/g) ?? []).join("-");
}

/** Dashes, spaces and small letters do not matter when a code is typed back. */
export function normalizeBackupCode(code: string): string {
  return code.toUpperCase().replace(/[^0-9A-Z]/g, "");
}
