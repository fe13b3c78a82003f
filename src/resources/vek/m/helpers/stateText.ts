import getText from "./getText";

/** What a state means where nobody enters anything: a late delivery is no "Invalid entry". Empty without a state. */
const stateText = (state: VekTypes["vek.ui.core.ValueState"]): string =>
  state === "None" ? "" : getText(`OBJECTNUMBER_ARIA_VALUE_STATE_${state.toUpperCase()}`);

export default stateText;
