import { expect, test, vi } from "vitest";
import { unreachable } from "../../../api/apiError.ts";
import type { ImageBlock } from "../../../model/records.ts";
import { choosePictureOnDesktop, takePictureFile, withPicture } from "./pictureFiles.ts";

const png = (size: number, type = "image/png") => new File([new Uint8Array(size)], "a.png", { type });
const isWhole = async () => {};
const store = () => ({
  upload: vi.fn(async () => "norvi-file:1"),
  uploadDataUrl: vi.fn(async () => undefined),
});

test.each([
  [png(16 * 1024 * 1024), "Images must be smaller than 15 MB."],
  [png(10, "image/bmp"), "Choose a PNG, JPEG, WebP, or GIF image."],
])("what is refused is not uploaded", async (file, message) => {
  const files = store();
  await expect(takePictureFile(file, files, isWhole)).rejects.toThrow(message);
  expect(files.upload).not.toHaveBeenCalled();
});

test("a picture goes to the file store, or into the page without one", async () => {
  expect(await takePictureFile(png(3), store(), isWhole)).toEqual({
    dataUrl: "norvi-file:1",
    fileName: "a.png",
  });
  expect((await takePictureFile(png(3), null, isWhole)).dataUrl).toBe("data:image/png;base64,AAAA");
  const failing = { ...store(), upload: () => Promise.reject(new Error("")) };
  await expect(takePictureFile(png(3), failing, isWhole)).rejects.toThrow("Could not upload that image.");
});

test("a picture chosen without a connection is kept in the page", async () => {
  const offline = { ...store(), upload: () => Promise.reject(unreachable()) };
  expect(await takePictureFile(png(3), offline, isWhole)).toEqual({
    dataUrl: "data:image/png;base64,AAAA",
    fileName: "a.png",
  });
});

test("the desktop's chooser may cancel, fail, or leave out the name", async () => {
  const choose = (answer: object) =>
    choosePictureOnDesktop(
      async () => answer,
      store(),
      () => {},
    );
  expect(await choose({ canceled: true, dataUrl: "data:image/png,x" })).toBeNull();
  expect(await choose({ dataUrl: "data:image/png,x" })).toEqual({
    dataUrl: "data:image/png,x",
    fileName: "Image",
  });
  await expect(choose({ error: "Too large." })).rejects.toThrow("Too large.");
  const broken = choosePictureOnDesktop(
    () => Promise.reject(new Error("x")),
    null,
    () => {},
  );
  await expect(broken).rejects.toThrow("Ruvel could not open that image.");
});

test("a new picture is described by its name, unless somebody described it", () => {
  const image = { id: "i", type: "image", caption: "kept", alt: "" } as ImageBlock;
  const picture = { dataUrl: "x", fileName: "holiday.photo.png" };
  expect(withPicture(image, picture)).toMatchObject({ alt: "holiday.photo", caption: "kept" });
  expect(withPicture({ ...image, alt: "Sea" }, picture).alt).toBe("Sea");
});
