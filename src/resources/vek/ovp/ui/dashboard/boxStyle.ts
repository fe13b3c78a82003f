import Configuration from "vek/ui/core/Configuration";

type Lengths = Partial<Record<"top" | "left" | "height" | "width", number | string>>;

/** The style of a box on the dashboard, whose columns are counted from the right in a right-to-left page. */
export default function boxStyle({ top, left, height, width }: Lengths): Record<string, string> {
  const lengths = { top, [Configuration.current.getRTL() ? "right" : "left"]: left, height, width };
  return Object.fromEntries(
    Object.entries(lengths).flatMap(([name, value]) =>
      value === undefined ? [] : [[name, typeof value === "number" ? `${value}px` : value]],
    ),
  );
}
