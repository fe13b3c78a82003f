import library from "vek/m/library";
import { expect, test, vi } from "vitest";

const { URLHelper, PopupHelper, ValueCSSColor } = library;

test("colours", () => {
  const good =
    "#abc;#A1B2C3;rgb(255, 0, 07);rgb(10%,20.5%,100%);rgba(0,0,0,0.5);hsl(360, 100%, 50%);hsla(120,50%,50%,1.0);coral;gray;transparent;Critical;";
  const bad = "#abcd;rgb(256,0,0);rgb(0,0);rgba(0,0,0,1.5);hsl(361,0%,0%);grey;Red;Good ;buttonface;unset;nocolor";
  expect(good.split(";").filter((text) => !ValueCSSColor.isValid?.(text))).toEqual([]);
  expect(bad.split(";").filter((text) => ValueCSSColor.isValid?.(text))).toEqual([]);
});

test.each([
  [URLHelper.normalizeTel(" +1 (0) 23-4#5 "), "tel:+10234#5"],
  [URLHelper.normalizeSms(42), "sms:"],
  [
    URLHelper.normalizeEmail(" a@b.c ", "x&y", "a\nb", "c@d", "e@f"),
    "mailto:a%40b.c?subject=x%26y&body=a%0D%0Ab&bcc=e%40f&cc=c%40d",
  ],
  [PopupHelper.calcPercentageSize("33.3%", 100), "33px"],
  [PopupHelper.calcPercentageSize("29%", 100), "29px"],
  [PopupHelper.calcPercentageSize("%25", 100), null],
])("%s", (found, expected) => expect(found).toBe(expected));

test("a redirect opens no script, and a page that can't reach back into the app", () => {
  const opened = { opener: window };
  const open = vi.spyOn(window, "open").mockReturnValue(opened as never);
  URLHelper.redirect(" java\nscript:alert(1)", true);
  expect(open).not.toHaveBeenCalled();
  URLHelper.redirect("https://example.invalid/", true);
  expect([open.mock.calls.length, opened.opener]).toEqual([1, null]);
});

test("a redirect is announced even when the new window is blocked", () => {
  const seen: unknown[] = [];
  const note = (event: { getParameters(): unknown }) => seen.push(event.getParameters());
  vi.spyOn(window, "open").mockReturnValue(null);
  URLHelper.attachRedirect(note);
  URLHelper.redirect("https://example.invalid/", true);
  URLHelper.detachRedirect(note);
  expect(seen).toEqual(["https://example.invalid/"]);
});
