import type Element from "./Element";

type ValueState = VekTypes["vek.ui.core.ValueState"];

const STATES_BY_NUMBER = new Map<unknown, ValueState>([
  [1, "Warning"],
  [2, "Success"],
  [3, "Error"],
]);

let texts: Map<unknown, string> | undefined;

/** The texts that tell an input's state to those who cannot see its colour. */
const ValueStateSupport = {
  /** Nothing for an element with a rich tooltip, which a title would cover. */
  enrichTooltip(element: Element, tooltip?: string | null): string | undefined {
    if (!tooltip && element.getTooltip()) return undefined;
    const stateText = ValueStateSupport.getAdditionalText(element);
    if (!stateText) return tooltip ?? undefined;
    return tooltip ? `${tooltip} - ${stateText}` : stateText;
  },

  getAdditionalText(source?: object | string | null): string | null {
    const state = (source as { getValueState?(): string } | null)?.getValueState?.() ?? source;
    if (![...STATES_BY_NUMBER.values()].includes(state as ValueState)) return null;
    texts ??= readTexts();
    return texts.get(state) ?? null;
  },

  formatValueState: (state: unknown): ValueState => STATES_BY_NUMBER.get(state) ?? "None",
};

function readTexts(): Map<unknown, string> {
  const bundle = vek.ui.getCore().getLibraryResourceBundle("vek.ui.core");
  return new Map(
    [...STATES_BY_NUMBER.values()].map((state) => [state, bundle.getText(`VALUE_STATE_${state.toUpperCase()}`)]),
  );
}

export default ValueStateSupport;
