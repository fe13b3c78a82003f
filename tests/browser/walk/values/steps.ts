import createDice from "../dice";

/** The fields of an order, and how many decimals those have that hold numbers. */
export const FIELDS = { Rate: 1, Factor: 3, Customer: 0, Country: 0, Region: 0, City: 0 };
export type Field = keyof typeof FIELDS;

/** They show the name of what was chosen, and the others its key. */
export const NAMED: Field[] = ["Rate", "Country", "Region"];

/** A search takes one value of it. */
export const SINGLE: Field = "Customer";

/** What one list offers can depend on what was chosen from the other. */
export const RELATED: Field[] = ["Country", "Region", "City"];

export type Step = { isHasty?: boolean } /** Some of the first questions that follow get no answer. */ & (
  | {
      do: "choose";
      place: "form" | "filter";
      field: Field;
      way: "name" | "key" | "list";
      entry: number;
      isCutOff: boolean;
    }
  | { do: "show"; order: number }
  | { do: "save" }
);

export function drawSteps(seed: number): Step[] {
  const pick = createDice(seed);
  return Array.from({ length: 8 }, () => {
    const isHasty = pick([true, false]);
    const other = pick([..."show save choose choose choose choose choose choose".split(" ")]);
    if (other === "save") return { do: "save", isHasty };
    if (other === "show") return { do: "show", order: pick([1, 2, 3]), isHasty };
    const field = pick(Object.keys(FIELDS) as Field[]);
    const entry = pick([0, 1, 2, 3, 17, 99, 149, 2500, 4999]);
    const [place, way] = [pick(["form", "form", "filter"] as const), pick(["name", "key", "list"] as const)];
    const isCutOff = place === "form" && way !== "list" && pick([true, false, false, false]);
    return { do: "choose", place, field, way, entry, isCutOff, isHasty };
  });
}
