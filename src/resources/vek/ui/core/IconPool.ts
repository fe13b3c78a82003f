import type { Class } from "vek/ui/base/defineClass";
import log from "vek.util.log";
import type Control from "./Control";
import commonIcons from "./commonIcons";
import Icon from "./Icon";

export interface IconInfo {
  name: string;
  collection?: string;
  uri: string;
  fontFamily: string;
  /** The glyph, as a text. */
  content: string;
  /** What the icon means, for tooltips and screen readers; empty where that depends on its use. */
  text: string;
  suppressMirroring: boolean;
}

const SCHEME = "vek-icon://";
const FONT_FAMILY = "VEK-icons";
const FIRST_RARE_CODE_POINT = 0xf0000;
/** How many of the rare icons come in one font. */
const SLICE = 32;
/** The icons that mean the same everywhere; the bundle has their texts. */
const WITH_TEXT = new Set(
  "accept action-settings add decline delete download edit filter nav-back overflow redo refresh search settings sort undo upload".split(
    " ",
  ),
);

const codePoints = new Map<string, number>(Object.entries(commonIcons.codePoints));
const added = new Map<string, IconInfo>();
let hasRareIcons = false;
const slices = new Set<number>();

/** Knows the glyphs behind addresses such as "vek-icon://add" and "vek-icon://collection/name". */
const IconPool = {
  isIconURI: (uri: unknown): boolean => typeof uri === "string" && uri.startsWith(SCHEME) && uri !== SCHEME,

  getIconURI(name: string, collection?: string): string {
    return IconPool.isIconURI(name) ? name : `${SCHEME}${collection ? `${collection}/` : ""}${name}`;
  },

  /** Takes an address, or a name with its collection. */
  getIconInfo(nameOrURI: string | null | undefined, collection?: string): IconInfo | undefined {
    if (!nameOrURI) return undefined;
    const uri = IconPool.getIconURI(nameOrURI, collection);
    return added.get(uri) ?? builtInIcon(uri);
  },

  /** Registers a glyph of an app's own font; `content` is its code point in hexadecimal digits. */
  addIcon(
    name: string,
    collection: string | undefined,
    glyph: { fontFamily: string; content: string; text?: string; suppressMirroring?: boolean },
  ): IconInfo {
    const { fontFamily, text = "", suppressMirroring = false } = glyph;
    const uri = IconPool.getIconURI(name, collection);
    const content = String.fromCodePoint(Number.parseInt(glyph.content, 16));
    const info = { name, collection, uri, fontFamily, content, text, suppressMirroring };
    added.set(uri, info);
    return info;
  },

  /**
   * An icon for an icon address, otherwise a control of the given class. Settings that the class does not know are
   * dropped.
   */
  createControlByURI<Other extends Control = never>(
    settingsOrURI: string | { src?: string | null; [name: string]: unknown },
    OtherClass?: { prototype: Other },
  ): Icon | Other {
    const { src, ...settings } = typeof settingsOrURI === "string" ? { src: settingsOrURI } : settingsOrURI;
    const Chosen = (IconPool.isIconURI(src) || !OtherClass ? Icon : OtherClass) as unknown as Class;
    const known = Chosen.getMetadata().getJSONKeys();
    const own = Object.entries(settings).filter(
      ([name, value]) => value !== undefined && (name === "id" || known[name]),
    );
    // Through the setter, since braces in an address are no binding.
    return new Chosen(Object.fromEntries(own)).setSrc(src);
  },

  /** Nothing to do: the theme declares the font. */
  insertFontFaceStyle(): void {},
};

function builtInIcon(uri: string): IconInfo | undefined {
  const name = uri.slice(SCHEME.length);
  if (!codePoints.has(name) && !name.includes("/")) readRareIcons();
  const codePoint = codePoints.get(name);
  if (!codePoint) return undefined;
  if (codePoint >= FIRST_RARE_CODE_POINT) addSlice(Math.trunc((codePoint - FIRST_RARE_CODE_POINT) / SLICE));
  const isMirrored = commonIcons.mirrored.includes(name) || /\b(left|right|back|forward)\b/.test(name);
  const content = String.fromCodePoint(codePoint);
  const text = WITH_TEXT.has(name)
    ? vek.ui.getCore().getLibraryResourceBundle("vek.ui.core").getText(`Icon.${name}`)
    : "";
  return { name, uri, fontFamily: FONT_FAMILY, content, text, suppressMirroring: !isMirrored };
}

/** The list gives, for each name, with how many words of the one before it begins, and its rest. */
function readRareIcons(): void {
  if (hasRareIcons) return;
  hasRareIcons = true;
  let words: string[] = [];
  let list = "";
  try {
    // It is there, except where modules come one by one.
    list = vek.ui.requireSync("vek/ui/core/rareIcons");
  } catch (error) {
    // A control is worth more than its icon.
    log.error(`The names of the rare icons could not be loaded: ${error}`);
  }
  for (const [index, [count, ...rest]] of list.split(" ").entries()) {
    words = [...words.slice(0, Number(count)), ...rest.join("").split("-")];
    const name = words.join("-");
    if (!codePoints.has(name)) codePoints.set(name, FIRST_RARE_CODE_POINT + index);
  }
}

/** Names the font of some rare icons. The browser fetches it when one of them is shown. */
function addSlice(slice: number): void {
  if (slices.has(slice)) return;
  slices.add(slice);
  const url = vek.util.getResourcePath(`vek/ui/core/themes/base/fonts/icons/${slice}.woff2`);
  // If a request is lost, the browser goes on to the next address.
  const source = [url, `${url}?again`].map((address) => `url("${address}") format("woff2")`).join(", ");
  const first = FIRST_RARE_CODE_POINT + slice * SLICE;
  const unicodeRange = `U+${first.toString(16)}-${(first + SLICE - 1).toString(16)}`;
  document.fonts.add(new FontFace(FONT_FAMILY, source, { display: "block", unicodeRange }));
}

export default IconPool;
