export type Size = "XL" | "L" | "M" | "S";

const MEDIA = { XL: "LargeDesktop", L: "Desktop", M: "Tablet", S: "Phone" } as const;

export type Media = (typeof MEDIA)[Size];

/** In pixels: the width above which each size begins. */
export type Breakpoints = Record<Exclude<Size, "S">, number>;

/** The four widths that responsive layouts tell apart. */
const sizeClasses = {
  ALL: ["XL", "L", "M", "S"] as const,
  MEDIA,
  BREAKPOINTS: { XL: 1440, L: 1024, M: 600 } as Readonly<Breakpoints>,

  of(width: number, { XL, L, M }: Breakpoints): Size {
    if (width <= M) return "S";
    if (width <= L) return "M";
    return width <= XL ? "L" : "XL";
  },

  /** The number from 1 to 12 that a text such as "XL3 L4 M6" gives for the size. */
  read(text: string, size: Size): number | undefined {
    const token = new RegExp(`${size === "L" ? "\\b" : ""}${size}([1-9]|1[0-2])(\\s|$)`, "i").exec(text);
    return token ? Number(token[1]) : undefined;
  },
};

export default sizeClasses;
