import type AnalyticalBinding from "vek/ui/model/analytics/AnalyticalBinding";
import type Lifetime from "vek/ui/util/Lifetime";

/** The least and the greatest value, by measure. */
export type Ranges = Map<string, [number, number]>;

/**
 * Asks the service for the extremes of each measure among the binding's results. A measure for which it does not tell
 * both is left out. When the lifetime ends the reads are given up, and `done` is not called.
 */
export default async function queryRanges(
  binding: AnalyticalBinding,
  { dimensions, measures }: { dimensions: string[]; measures: string[] },
  lifetime: Lifetime,
  done: (ranges: Ranges) => void,
): Promise<void> {
  const readFirst = (measure: string, direction: string) =>
    new Promise<number>((resolve) => {
      const read = binding.oModel.read(binding.getPath(), {
        context: binding.getContext(),
        groupId: binding._getGroupId(),
        urlParameters: {
          ...binding.getRestrictions(),
          $select: [...dimensions, measure].join(),
          $top: "1",
          $orderby: `${measure} ${direction}`,
        },
        success: (data) => resolve(Number.parseFloat(data?.results?.[0]?.[measure])),
        error: () => resolve(Number.NaN),
      });
      lifetime.own(() => read.abort());
    });

  const ends = await Promise.all(
    measures.map((name) => Promise.all([readFirst(name, "asc"), readFirst(name, "desc")])),
  );
  const known = measures.flatMap((name, index) =>
    ends[index].every(Number.isFinite) ? [[name, ends[index]] as const] : [],
  );
  if (!lifetime.hasEnded) done(new Map(known));
}
