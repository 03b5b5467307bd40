/*
 * Runs one test for each row of a table that pairs an address with the verdict expected of
 * `isPublicAddress`.
 */
import { expect, test } from "vitest";
import { isPublicAddress } from "./publicAddress.ts";

test.each([
  ["8.8.8.8", true],
  ["1.1.1.1", true],
  ["127.0.0.1", false],
  ["0.0.0.0", false],
  ["10.1.2.3", false],
  ["100.64.0.1", false],
  ["169.254.169.254", false],
  ["172.31.0.1", false],
  ["172.32.0.1", true],
  ["192.168.1.1", false],
  ["198.19.0.1", false],
  ["224.0.0.1", false],
  ["255.255.255.255", false],
  ["2606:4700::1111", true],
  ["::", false],
  ["::1", false],
  ["::ffff:8.8.8.8", false],
  ["::ffff:127.0.0.1", false],
  ["64:ff9b::7f00:1", false],
  ["2002:7f00:1::", false],
  ["2001:0:1::", false],
  ["fc00::1", false],
  ["fd00::1", false],
  ["fe80::1", false],
  ["ff02::1", false],
  ["example.com", false],
])("%s is open to everybody: %s", (address, isPublic) => {
  expect(isPublicAddress(address)).toBe(isPublic);
});
