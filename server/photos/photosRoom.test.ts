/*
 * Runs the photo routes against a fake upstream on a real URL, calling them without a sign-in.
 * Searches are judged by the JSON that comes back, reports by the requests that the upstream
 * recorded. Both servers are shared by the tests, so each report looks only at what its own call
 * added.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { startFakeUpstream } from "../fakeUpstream.ts";
import { startTestServer } from "../testing/serverFixture.ts";

let upstream: Awaited<ReturnType<typeof startFakeUpstream>>;
let server: Awaited<ReturnType<typeof startTestServer>>;
beforeAll(async () => {
  upstream = await startFakeUpstream();
  // The upstream has to run already, since its URL goes into the settings.
  server = await startTestServer({ photos: { url: `${upstream.url}/photo-service`, key: "key" } });
});
afterAll(async () => {
  await server.close();
  await upstream.close();
});

const search = (query: string) => server.nobody.get(`/api/unsplash/search?${query}`);

test("photos are found by words, and chosen by the service without any", async () => {
  const { body } = await search("query=the%20sea&page=1");
  expect(body.more).toBe(true);
  // The space is encoded in `full`, which is rebuilt through URL, but stays in `thumb`, which is
  // passed on as received.
  expect(body.photos).toEqual([
    {
      id: "the sea-1",
      full: "https://images.unsplash.com/the%20sea-1?ixid=1&w=2400&fit=max&q=80&auto=format",
      thumb: "https://images.unsplash.com/the sea-1?w=400",
      name: "Ada",
      profile: "https://photos.test/@ada",
      download: expect.stringContaining("/download"),
    },
  ]);
  expect((await search("query=the%20sea&page=2")).body.more).toBe(false);
  expect((await search("query=&page=1")).body.photos[0].id).toBe("chosen-1");
  expect((await search("query=broken&page=1")).body.code).toBe("photos_failed");
});

test("a use is reported to the service and to nobody else", async () => {
  const report = async (location: string) => {
    const before = upstream.requests.length;
    expect((await server.nobody.post("/api/unsplash/download", { location })).status).toBe(200);
    return upstream.requests.slice(before).map(({ path }) => path);
  };
  const service = `${upstream.url}/photo-service`;
  expect(await report(`${service}/photos/abc/download?ixid=1`)).toEqual([
    "/photo-service/photos/abc/download?ixid=1",
  ]);
  // The second resolves to /requests once its four ".." are applied; the third keeps the origin,
  // but its path goes on with ".evil.test" where a slash must follow /photo-service. The answer is
  // 200 even for these, so only the upstream's list tells the difference.
  for (const elsewhere of [
    `${upstream.url}/requests`,
    `${service}/photos/abc/download/../../../../requests`,
    `${service}.evil.test/photos/abc/download`,
    "file:///etc/passwd",
    "nothing",
  ]) {
    expect(await report(elsewhere)).toEqual([]);
  }
});

test("without a key the search says that there is none", async () => {
  // Needs a server of its own, because the shared one has a key.
  const plain = await startTestServer();
  expect((await plain.nobody.get("/api/unsplash/search?query=a&page=1")).body.code).toBe("photos_off");
  await plain.close();
});
