const OS = {
  WINDOWS: "win",
  MACINTOSH: "mac",
  LINUX: "linux",
  IOS: "iOS",
  ANDROID: "Android",
  BLACKBERRY: "bb",
  WINDOWS_PHONE: "winphone",
} as const;

export interface Os extends Partial<Record<Lowercase<keyof typeof OS>, boolean>> {
  name: string;
  /** Major and minor as a decimal number, -1 when unknown. */
  version: number;
  versionStr: string;
  OS: typeof OS;
}

/** In this order, because phones also name the systems that they want to be taken for. */
const PATTERNS: [keyof typeof OS, RegExp][] = [
  ["WINDOWS_PHONE", /Windows Phone (?:OS )?([\d.]*)/],
  ["BLACKBERRY", /\(BB10;.*Version\/([\d.]+)/],
  ["IOS", /\((?:iPhone|iPad|iPod)(?:[^)]*? OS ([\d_]+))?/],
  ["ANDROID", /Android ?([\d.]*)/],
  ["WINDOWS", /Windows NT ([\d.]+)/],
  ["MACINTOSH", /Macintosh/],
  ["LINUX", /Linux|CrOS/],
];

/** The version of macOS that it names is none of its own; that of its browser is, where it is named. */
const IPAD: (typeof PATTERNS)[number] = ["IOS", /Macintosh(?:.*Version\/([\d.]+))?/];

const WINDOWS_BY_KERNEL: Record<string, string> = { "6.1": "7", "6.2": "8", "6.3": "8.1", "10.0": "10" };

/** @param touchPoints How many fingers the screen tells apart: iPads name a Macintosh, which has no such screen. */
function detectOs(userAgent: string, touchPoints = 0): Os {
  const isIPad = touchPoints > 1 && userAgent.includes("Macintosh");
  for (const [key, pattern] of isIPad ? [IPAD] : PATTERNS) {
    const match = pattern.exec(userAgent);
    if (!match) continue;
    const versionStr = (key === "WINDOWS" ? WINDOWS_BY_KERNEL[match[1]] : match[1]?.replaceAll("_", ".")) ?? "";
    return { name: OS[key], version: Number.parseFloat(versionStr) || -1, versionStr, [key.toLowerCase()]: true, OS };
  }
  return { name: "", version: -1, versionStr: "", OS };
}

export default detectOs;
