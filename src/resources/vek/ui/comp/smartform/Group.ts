/*
 * Defines a form container whose heading may be a plain text and whose rows can be reached under
 * two aggregation names.
 */
import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Title from "vek/ui/core/Title";
import FormContainer from "vek/ui/layout/form/FormContainer";
import aliasAggregation from "./aliasAggregation";

interface Group extends Declared<typeof Group> {}

/** A group of a smart form. Its `groupElements` are its `formElements`. */
const Group = defineClass("vek.ui.comp.smartform.Group").extends(
  FormContainer,
  {
    library: "vek.ui.comp",
    designTime: true,
    properties: {
      /** The heading, where there is no `title`. */
      label: { type: "string" },
    },
    aggregations: { groupElements: { type: "vek.ui.comp.smartform.GroupElement", singularName: "groupElement" } },
  },
  {
    getTitle(): Title | string | null {
      // An empty label becomes null, while an empty `title` text is returned as it is, since `??`
      // passes over null and undefined only.
      return this.getAggregation<Title | string | null>("title") ?? (this.getLabel() || null);
    },
  },
);

// Needs the finished class, as it replaces accessors on the prototype; rows added as
// `groupElements` thus land in `formElements`.
aliasAggregation(Group.prototype, "groupElements", "formElements");

declare global {
  interface VekTypes {
    "vek.ui.comp.smartform.Group": Group;
  }
}

export default Group;
