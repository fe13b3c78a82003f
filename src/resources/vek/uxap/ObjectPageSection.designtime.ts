/*
 * Sets up the removal of a section by stashing it, with a question first if a part inside it must
 * be filled in.
 */
import getText from "vek/ui/fl/getText";
import type ObjectPageSection from "./ObjectPageSection";

/** What fields have, by their kind. */
interface Field {
  getMandatory?(): boolean;
  getRequired?(): boolean;
}

/**
 * A part that lacks either getter counts as not required, since the optional calls give undefined;
 * a section without parts gives false.
 */
const hasRequiredField = (section: ObjectPageSection) =>
  (section.findAggregatedObjects(true) as Field[]).some((part) => part.getMandatory?.() || part.getRequired?.());

export default {
  actions: {
    remove: {
      changeType: "stashControl",
      getConfirmationText: (section: ObjectPageSection) =>
        hasRequiredField(section) ? getText("MSG_REMOVE_MANDATORY") : undefined,
      getState: (control: ObjectPageSection) => ({ control, visible: control.getVisible() }),
      restoreState(section: ObjectPageSection, state: { visible: boolean }): void {
        section.setVisible(state.visible).setProperty("stashed", false);
      },
    },
  },
};
