import type Element from "vek/ui/core/Element";
import type { Action } from "vek/ui/dt/records";
import modifier from "vek/ui/fl/changeHandler/JsControlTreeModifier";
import getText from "vek/ui/fl/getText";
import type Form from "vek/ui/layout/form/Form";
import titleIdOf from "vek/ui/layout/form/titleIdOf";
import dom from "vek.util.dom";
import captionOf from "./changeHandler/captionOf";
import isMandatory from "./isMandatory";

const titleNodeOf = (part: Form) => dom.domById(titleIdOf(part));

/** What key users can do with a smart form, its groups and its rows. */
export default {
  /** @param isEnabled An empty heading is not drawn, and can be filled again. Beside a toolbar there is none. */
  rename: <Part extends Element = Form>(
    changeType: string,
    domRef: (part: Part) => HTMLElement | null | undefined = titleNodeOf as never,
    isEnabled: (part: Part) => boolean = (part) => !(part as unknown as Form).getToolbar(),
  ): Action => ({
    changeType,
    domRef: (part) => domRef(part as Part),
    isEnabled: (part) => isEnabled(part as Part),
    getState: (part) => ({ oldValue: modifier.getProperty(...captionOf(part)) }),
    restoreState(part: Element, { oldValue }: { oldValue: unknown }): void {
      modifier.setProperty(...captionOf(part), oldValue);
    },
  }),

  remove: {
    changeType: "hideControl",
    getConfirmationText: (part) => (isMandatory(part) ? getText("MSG_REMOVE_MANDATORY") : undefined),
    getState: (part) => ({ visible: modifier.getProperty(part, "visible") }),
    restoreState(part: Element, { visible }: { visible: boolean }): void {
      modifier.setVisible(part, visible);
    },
  } satisfies Action,
};
