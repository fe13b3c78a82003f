import NumberFormat from "vek/ui/core/format/NumberFormat";
import Locale from "vek/ui/core/Locale";

let samples: string[] | undefined;

/**
 * 100000.5 as it is written in the user's languages; that of the interface comes first. What is copied, or a habit, may be
 * of one that only the browser knows. They are asked once for all that is looked at in one go.
 */
export default function numberSamples(): string[] {
  if (!samples) {
    queueMicrotask(() => {
      samples = undefined;
    });
    const others = navigator.languages.filter(Locale.isValid);
    samples = [
      NumberFormat.getFloatInstance({ groupingEnabled: true }).format(100_000.5),
      ...others.map((tag) => new Intl.NumberFormat(tag, { numberingSystem: "latn" }).format(100_000.5)),
    ];
  }
  return samples;
}
