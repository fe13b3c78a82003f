import type ObjectPageSection from "./ObjectPageSection";

export default {
  actions: {
    remove: {
      changeType: "stashControl",
      getState: (control: ObjectPageSection) => ({ control, visible: control.getVisible() }),
      restoreState(section: ObjectPageSection, state: { visible: boolean }): void {
        section.setVisible(state.visible).setProperty("stashed", false);
      },
    },
  },
};
