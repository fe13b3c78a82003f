/*
 * Opens light boxes in a browser and checks their size, their failure texts and when they close.
 * Both helpers work on data URLs, so nothing is fetched from a server. The checks poll because a
 * picture loads asynchronously, except for the time-out, where faked timers replace the wait.
 */
import LightBox from "vek/m/LightBox";
import LightBoxItem from "vek/m/LightBoxItem";
import { expect, onTestFinished, test, vi } from "vitest";
import { draw, own } from "../../show";

const picture = (width: number, height: number) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"/>`)}`;

function open(imageSrc: string) {
  const item = new LightBoxItem({ imageSrc });
  return { item, box: own(new LightBox({ imageContent: [item] })).open() };
}

// The expected values are picture width and height, then box width and height, then whether the
// small-box class is set. 4000 × 1000 is scaled to 960 wide, so 240 high, and the box adds 48 to
// make 288. The 100 × 100 picture isn't enlarged, but its box stays at 320 × 288.
test.each([
  [4000, 3000, ["875px", "656px", "875px", "704px", false]],
  [4000, 1000, ["960px", "240px", "960px", "288px", false]],
  [100, 100, ["100px", "100px", "320px", "288px", true]],
])("fits a picture of %i × %i into the window", async (width, height, expected) => {
  vi.spyOn(window, "innerWidth", "get").mockReturnValue(1024);
  vi.spyOn(window, "innerHeight", "get").mockReturnValue(768);
  const { item, box } = open(picture(width, height));
  const image = item._getImage();
  await expect.poll(() => image.getDomRef()).not.toBeNull();
  const { style, classList } = box.$()[0];
  const isSmall = classList.contains("vekMLightBoxMinSize");
  expect([image.getWidth(), image.getHeight(), style.width, style.height, isSmall]).toEqual(expected);
});

test("shows a failure, recovers with a new source, and closes without one or on the block layer", async () => {
  const { item, box } = open("data:image/png,none");
  await expect.poll(() => box.$().find(".vekMLightBoxErrorTitle").text()).toContain("can’t be shown");
  item.setImageSrc(picture(10, 10));
  await expect.poll(() => box.$().find("img").length).toBe(1);
  document.getElementById("vek-ui-blocklayer-popup")?.click();
  await expect.poll(() => box.isOpen()).toBe(false);
  box.open();
  item.setImageSrc("");
  await expect.poll(() => box.isOpen()).toBe(false);
  expect(box.open().isOpen()).toBe(false);
});

test("draws the time-out after ten seconds", () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  // Opened only after the timers are faked, so that the time-out is set on the fake clock.
  const { box } = open(picture(11, 11));
  vi.advanceTimersByTime(10_000);
  draw();
  expect(box.$().find(".vekMLightBoxErrorTitle").text()).toContain("too long");
});
