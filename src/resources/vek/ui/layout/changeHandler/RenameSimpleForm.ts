import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type Change from "vek/ui/fl/Change";
import Base, { type PropertyBag } from "vek/ui/fl/changeHandler/Base";
import Utils from "vek/ui/fl/Utils";
import selectorOf from "./selectorOf";
import stableElement from "./stableElement";

interface RenameInfo {
  changeType?: string;
  renamedElement?: { id?: string };
  value?: unknown;
}

const isProvided = (value: unknown): value is string => typeof value === "string";

/** Gives a label or a title of a simple form another text. */
export default {
  applyChange(change: Change, form: Element | null | undefined, bag: PropertyBag): true | undefined {
    const { content, texts, layer, namespace, fileName, fileType } = change.getDefinition();
    const renamed = bag.modifier.bySelector(content.elementSelector ?? content.sRenameId, bag.appComponent, bag.view);
    const text = texts?.formText?.value;
    if (!isProvided(text)) {
      const file = `[${layer}]${namespace}/${fileName}.${fileType}`;
      Utils.log.error(`Change does not contain sufficient information to be applied: ${file}`);
      return undefined;
    }
    if (!form || !renamed) throw new Error("no Control provided for renaming");
    bag.modifier.setProperty(renamed, "text", text);
    return true;
  },

  completeChangeContent(change: Change, info: RenameInfo, bag?: Partial<PropertyBag>): void {
    const id = info.renamedElement?.id;
    if (!info.changeType) throw new Error("oSpecificChangeInfo.changeType attribute required");
    if (!id) throw new Error("oSpecificChangeInfo.renamedElement attribute required");
    if (!isProvided(info.value)) throw new Error("oSpecificChangeInfo.value attribute required");
    change.getDefinition().content.elementSelector = selectorOf(stableElement(ElementRegistry.byId(id)), bag);
    Base.setTextInChange(change.getDefinition(), "formText", info.value, "XFLD");
  },

  _isProvided: isProvided,
};
