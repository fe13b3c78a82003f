/*
 * Builds a form with a label and a text for each status, and binds each text to its count below
 * "/statistic". The form is made once, in init, before any data is there. After that, setData only
 * has showData exchange the model beneath it, so the rows and their ids stay the same.
 */
import Label from "vek/m/Label";
import Text from "vek/m/Text";
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import SimpleForm from "vek/ui/layout/form/SimpleForm";
import type { TestResult } from "../Test";
import showData from "./showData";

interface Statistic extends Declared<typeof Statistic> {}

/**
 * Each key is both the end of a binding path and, rewritten, a part of the ids, so it must match
 * the key in the result's statistic.
 */
const LABELS = {
  SUPPORTED: "Supported",
  PARTIAL_SUPPORTED: "Partial Supported",
  NOT_SUPPORTED: "Not Supported",
  UNKNOWN: "Unknown",
  ERROR: "Error",
};

/** Shows how many controls of an enablement test have got each status. */
const Statistic = defineClass("vek.ui.dt.test.report.Statistic").extends(
  Control,
  {
    library: "vek.ui.dt",
    properties: { data: { type: "object" as Holding<TestResult | null> } },
    aggregations: { _form: { type: "vek.ui.layout.form.SimpleForm", multiple: false, visibility: "hidden" } },
  },
  {
    init() {
      const id = `${this.getId()}--form`;
      const content = Object.entries(LABELS).flatMap(([key, text]) => {
        // PARTIAL_SUPPORTED ends in "--form-partial-supported"; replace changes the first
        // underscore only, which is enough for these keys.
        const row = `${id}-${key.toLowerCase().replace("_", "-")}`;
        return [new Label(`${row}-label`, { text }), new Text(`${row}-value`, { text: { path: `/statistic/${key}` } })];
      });
      this.setAggregation("_form", new SimpleForm(id, { editable: false, title: "Statistics", content }));
    },

    _getForm(): SimpleForm {
      return this.getAggregation("_form");
    },

    setData<This>(this: This, suite?: TestResult | null): This {
      showData(this as Statistic, (this as Statistic)._getForm(), suite);
      return this;
    },

    exit() {
      this.setData(null);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.dt.test.report.Statistic": Statistic;
  }
}

export default Statistic;
