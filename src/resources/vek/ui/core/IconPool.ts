import type { Class } from "vek/ui/base/defineClass";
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
/** The icons that mean the same everywhere; the bundle has their texts. */
const WITH_TEXT = new Set(
  "accept action-settings add decline delete download edit filter nav-back overflow redo refresh search settings sort undo upload".split(
    " ",
  ),
);

const codePoints = new Map<string, number>(Object.entries(commonIcons.codePoints));
const added = new Map<string, IconInfo>();
let hasRareIcons = false;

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
  if (!codePoints.has(name) && !name.includes("/")) loadRareIcons();
  const codePoint = codePoints.get(name);
  if (!codePoint) return undefined;
  const isMirrored = commonIcons.mirrored.includes(name) || /\b(left|right|back|forward)\b/.test(name);
  const content = String.fromCodePoint(codePoint);
  const text = WITH_TEXT.has(name)
    ? vek.ui.getCore().getLibraryResourceBundle("vek.ui.core").getText(`Icon.${name}`)
    : "";
  return { name, uri, fontFamily: FONT_FAMILY, content, text, suppressMirroring: !isMirrored };
}

function loadRareIcons(): void {
  if (hasRareIcons) return;
  hasRareIcons = true;
  // A control is worth more than its icon.
  const names: string[] =
    vek.util.loadResource("vek/ui/core/themes/base/fonts/icon-pool-more.json", { failOnError: false }) ?? [];
  for (const [index, name] of names.entries()) {
    if (!codePoints.has(name)) codePoints.set(name, FIRST_RARE_CODE_POINT + index);
  }
}

export default IconPool;
