import log from "vek.util.log";
import library from "../../library";
import NavError from "./NavError";
import SelectionVariant, { type SelectionVariantRecord } from "./SelectionVariant";

export type UrlParameters = Record<string, string | string[]>;

export interface SplitSelection {
  oNavigationSelVar: SelectionVariant;
  oDefaultedSelVar: SelectionVariant;
  bNavSelVarHasDefaultsOnly: boolean;
}

const { ParamHandlingMode, SuppressionBehavior } = library.navigation.service;

const invalidInput = () => new NavError("NavigationHandler.INVALID_INPUT");

/** How selection variants, URL parameters and semantic attributes turn into one another. */
const selections = {
  invalidInput,

  /** Sorts what an app was started with into what the user chose and what the shell filled in. */
  split(variant: SelectionVariant, parameters: UrlParameters, defaultedNames: string[], mode: string): SplitSelection {
    if (!Array.isArray(defaultedNames)) throw invalidInput();
    const urlValues = new Map(Object.entries(parameters).map(([name, value]) => [name, listOf(value)]));
    const [chosen, defaulted] = [new SelectionVariant(), new SelectionVariant()];

    for (const name of new Set([...variant.getPropertyNames(), ...urlValues.keys()])) {
      const ranges = name ? variant.getValue(name) : undefined;
      const values = urlValues.get(name);
      const isDefaulted = defaultedNames.includes(name);
      const isContested = ranges && values && !isDefaulted;
      if (isContested && !Object.hasOwn(ParamHandlingMode, mode)) throw invalidInput();
      if (ranges && !(isContested && mode === ParamHandlingMode.URLParamWins)) {
        (isDefaulted && !values ? defaulted : chosen).massAddSelectOption(name, ranges);
      }
      if (values && !(isContested && mode === ParamHandlingMode.SelVarWins)) {
        selections.addValues(isDefaulted ? defaulted : chosen, name, "I", "EQ", values);
      }
    }

    const hasDefaultsOnly = chosen.isEmpty();
    if (hasDefaultsOnly) addMissing(chosen, defaulted);
    return { oNavigationSelVar: chosen, oDefaultedSelVar: defaulted, bNavSelVarHasDefaultsOnly: hasDefaultsOnly };
  },

  addValues(variant: SelectionVariant, name: string, sign: string, option: string, values: string | string[]): void {
    for (const value of [values].flat()) variant.addSelectOption(name, sign, option, value);
  },

  /** Only single values fit into an address. */
  toUrlParameters(source: string | SelectionVariant): Record<string, string> {
    const variant = typeof source === "string" ? new SelectionVariant(source) : source;
    if (!(variant instanceof SelectionVariant)) throw invalidInput();
    const names = [...variant.getSelectOptionsPropertyNames(), ...variant.getParameterNames()];
    return Object.fromEntries(
      names.flatMap((name) => {
        const [{ Sign, Option, Low }, ...others] = variant.getValue(name) ?? [];
        return !others.length && Sign === "I" && Option === "EQ" ? [[name, Low]] : [];
      }),
    );
  },

  /** The attributes win over the variant. */
  mix(attributes: object, source: string | SelectionVariantRecord | undefined, behavior: number): SelectionVariant {
    const variant = new SelectionVariant(source);
    const mixed = new SelectionVariant();
    for (const [name, attribute] of Object.entries(attributes ?? {})) {
      const value = textOf(attribute);
      if (value === "" && behavior & SuppressionBehavior.ignoreEmptyString) {
        log.info(
          `Semantic attribute ${name} is an empty string and due to the chosen Suppression Behiavour is being ignored.`,
        );
      } else if (typeof value === "string") {
        mixed.addSelectOption(name, "I", "EQ", value);
      } else if (behavior & SuppressionBehavior[value === null ? "raiseErrorOnNull" : "raiseErrorOnUndefined"]) {
        throw invalidInput();
      } else {
        log.warning(`Semantic attribute ${name} is ${value} and ignored for mix in to selection variant`);
      }
    }
    addMissing(mixed, variant);
    return mixed;
  },
};

function listOf(value: string | string[]): string[] {
  if (typeof value === "string") return [value];
  if (Array.isArray(value) && value.length) return value;
  throw invalidInput();
}

function addMissing(target: SelectionVariant, source: SelectionVariant): void {
  for (const name of source.getPropertyNames()) {
    if (!target.getValue(name)) target.massAddSelectOption(name, source.getValue(name) ?? []);
  }
}

function textOf(value: unknown): string | null | undefined {
  if (value === null || value === undefined) return value;
  if (value instanceof Date) return value.toJSON();
  if (typeof value === "object") return JSON.stringify(value);
  if (["string", "number", "boolean"].includes(typeof value)) return String(value);
  throw invalidInput();
}

export default selections;
