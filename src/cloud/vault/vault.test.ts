/*
 * Checks the vault's cryptography without a server: deriving keys from a secret, wrapping the
 * notes key, and opening it again by password or backup code. Keys are compared in their exported
 * form, since two CryptoKey objects can hold the same key.
 */
import { expect, test } from "vitest";
import { exportNotesKey, importNotesKey } from "../../api/sealing.ts";
import { base64ToBytes, bytesToBase64 } from "../../model/bytes.ts";
import {
  createVault,
  deriveVaultKeys,
  normalizeBackupCode,
  unlockVaultWithBackupCode,
  unlockVaultWithPassword,
  unwrapNotesKey,
  WrongSecretError,
  wrapNotesKey,
} from "./vault.ts";

test("a secret always derives the same proof, however its accents were typed", async () => {
  const salt = new Uint8Array(16).fill(1);
  const { proof } = await deriveVaultKeys("caf\u00e9", salt, 1000);
  // A fixed value pins the hash, the normalization and which half of the 64 derived bytes is the
  // proof. A change to any of them would shut people out of vaults they already have.
  expect(proof).toBe("fa57bc84cf7c753ebbf46255fefa9457939673b481786cf60a9ac653df6fa5a4");
  // An e followed by a combining accent becomes the single letter é before the derivation.
  expect((await deriveVaultKeys("cafe\u0301", salt, 1000)).proof).toBe(proof);
});

test("a new vault opens with the password and the backup code, and with nothing else", async () => {
  const vault = await createVault("correct horse");
  const raw = await exportNotesKey(vault.key);
  expect(vault.backupCode).toMatch(/^([0-9A-F]{5}-){3}[0-9A-F]{5}$/);
  // The 32 key bytes plus 28 that sealing adds.
  expect(base64ToBytes(vault.record.sealed)).toHaveLength(60);
  const byPassword = await unlockVaultWithPassword(vault.record, "correct horse");
  const byCode = await unlockVaultWithBackupCode(vault.record, ` ${vault.backupCode.toLowerCase()} `);
  expect([await exportNotesKey(byPassword.key), byPassword.proof]).toEqual([raw, vault.proof]);
  expect([await exportNotesKey(byCode.key), byCode.proof]).toEqual([raw, vault.backupProof]);
  await expect(unlockVaultWithPassword(vault.record, "wrong")).rejects.toThrow(WrongSecretError);

  // Passing the opened key changes the secrets and salts but keeps existing notes readable.
  const renewed = await createVault("new password", byCode.key);
  expect(await exportNotesKey(renewed.key)).toBe(raw);
  expect(renewed.record.salt).not.toBe(vault.record.salt);
});

test("a vault opens with the number of rounds that it carries", async () => {
  const key = await importNotesKey(new Uint8Array(32).fill(3));
  const salt = new Uint8Array(16).fill(2);
  // 1234 is not the number for new vaults, so opening works only if the given number is used.
  const { sealed } = await wrapNotesKey(key, "old", salt, 1234);
  const opened = await unwrapNotesKey(sealed, "old", bytesToBase64(salt), 1234);
  expect(await exportNotesKey(opened.key)).toBe(await exportNotesKey(key));
});

test("backup codes are read without dashes, spaces and small letters", () => {
  expect(normalizeBackupCode(" 1a2b3-c4d5e ")).toBe("1A2B3C4D5E");
});
