/*
 * Pins down how recognizeEmbed sorts addresses into players, media files and plain links, and
 * which texts it refuses.
 */
import { expect, test } from "vitest";
import { recognizeEmbed } from "./embedTarget.ts";

/**
 * The different YouTube forms must all end in this one player address, without the time or list
 * given in the query.
 */
const player = "https://www.youtube-nocookie.com/embed/dQw4w9WgXcQ";

// A row with undefined expects a plain link. The id "short" has five characters and an id needs at
// least six; an embed path on another host does not count, and neither does a Vimeo path whose
// last segment is not a number.
test.each([
  ["https://youtu.be/dQw4w9WgXcQ?t=4", "video", player],
  ["www.youtube.com/watch?v=dQw4w9WgXcQ", "video", player],
  ["https://m.youtube.com/watch?v=dQw4w9WgXcQ&list=x", "video", player],
  ["https://youtube.com/embed/dQw4w9WgXcQ", "video", player],
  ["https://youtube.com/watch?v=short", "link", undefined],
  ["https://example.com/embed/dQw4w9WgXcQ", "link", undefined],
  ["https://vimeo.com/channels/best/12345", "video", "https://player.vimeo.com/video/12345"],
  ["https://vimeo.com/channels/best", "link", undefined],
  ["https://example.com/a/film.MP4?x=1", "video", "https://example.com/a/film.MP4?x=1"],
  ["https://example.com/cat.jpeg", "image", "https://example.com/cat.jpeg"],
  ["https://example.com/talk.ogg", "audio", "https://example.com/talk.ogg"],
  ["ruvel", "link", undefined],
  ["ann@example.png", "link", undefined],
])("%s is shown as %s", (text, kind, src) => {
  expect(recognizeEmbed(text)).toMatchObject({ kind });
  // toMatchObject above looks at kind alone, so src is compared separately, including its absence
  // for links.
  expect(recognizeEmbed(text)?.src).toBe(src);
});

test("what is no web address is not embedded", () => {
  for (const text of ["two words", "", "javascript:alert(1)", "data:image/png;base64,AAAA"])
    expect(recognizeEmbed(text)).toBeNull();
  expect(recognizeEmbed("https://www.example.com/x")?.host).toBe("example.com");
  expect(recognizeEmbed("ann@example.com")).toMatchObject({ href: "mailto:ann@example.com", host: "" });
});
