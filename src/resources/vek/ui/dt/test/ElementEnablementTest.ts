import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import RenderLoop from "vek/ui/core/RenderLoop";
import Lifetime from "vek/ui/util/Lifetime";
import objects from "vek.util.objects";
import DesignTime from "../DesignTime";
import findings, { type AggregationFindings } from "./Element";
import Test, { type Status, type TestResult } from "./Test";

interface ElementEnablementTest extends Declared<typeof ElementEnablementTest> {
  _oLifetime: Lifetime;
  _oResult: TestResult | undefined;
}

type Rating = [result: boolean, name: string, message: string, status?: Status];

const { PARTIAL_SUPPORTED, UNKNOWN, ERROR } = Test.STATUS;

/** Gives an empty container an area. A test page's own rule for the class wins. */
const MIN_SIZE = ":where(.minSize) { min-width: 20px; min-height: 20px; }";

const NO_RENDERER: Rating = [
  true,
  "Control has no renderer",
  "Control has no renderer, not supported by the element test (requires a special element test)",
  UNKNOWN,
];
const RENDERING_FAILED: Rating = [
  true,
  "Error during rendering",
  "Element can't be rendered, not supported by the DesignTime (please, provide a create method for this element)",
  ERROR,
];

/** Draws one control, starts a design time over it, and rates each of its aggregations. */
const ElementEnablementTest = defineClass("vek.ui.dt.test.ElementEnablementTest").extends(
  Test,
  {
    library: "vek.ui.dt",
    properties: {
      /** The name of the control's class. */
      type: { type: "string" },
      /** Makes the control, where the plain constructor does not do. */
      create: { type: "function" as Holding<(() => Element) | null> },
      /** Milliseconds to wait once all overlays are there. */
      timeout: { type: "int", defaultValue: 0 },
      groupPostfix: { type: "string" },
    },
  },
  {
    init() {
      this._oLifetime = new Lifetime();
    },

    /** The control stays in the page until the next run, or until the test is destroyed. */
    async run(): Promise<TestResult> {
      const run = this._oLifetime.renew("run");
      const element = run.own(this._createElement());
      const obstacle = hasRenderer(element) ? this._draw(element, run) : NO_RENDERER;
      if (!obstacle) await this._design(element, run);

      const type = this.getType();
      const suite = this.createSuite("Element Enablement Test");
      const control = this.addGroup(suite.children, type, `Given that an DesignTime is created for ${type}`);
      const message = "Each aggregation needs to be ignored or has a visible domRef maintained in the metadata";
      const { children } = this.addGroup(control.children, "Aggregations", message, this.getGroupPostfix());
      if (obstacle) this.addTest(children, ...obstacle);
      else this._rateAggregations(children, element);
      this._oResult = this.aggregate(suite);
      return suite;
    },

    _createElement(): Element {
      const element = this.getCreate()?.() ?? new (objects.getObject(this.getType()) as new () => Element)();
      return element instanceof Control ? element.addStyleClass("minSize") : element;
    },

    _draw(control: Control, run: Lifetime): Rating | undefined {
      const area = document.body.appendChild(
        Object.assign(document.createElement("div"), { id: `${this.getId()}--testArea` }),
      );
      Object.assign(area.style, { height: "500px", width: "1000px" });
      area.append(Object.assign(document.createElement("style"), { textContent: MIN_SIZE }));
      run.own(() => area.remove());
      run.own(RenderLoop.createUIArea(area));
      // A control that can't be drawn is reported as an error that nobody has caught. Here that is what is asked for.
      let hasFailed = false;
      const onError = (event: Event) => {
        hasFailed = true;
        event.preventDefault();
        event.stopImmediatePropagation();
      };
      addEventListener("error", onError, { capture: true });
      control.placeAt(area);
      vek.ui.getCore().applyChanges();
      removeEventListener("error", onError, { capture: true });
      return hasFailed ? RENDERING_FAILED : undefined;
    },

    async _design(element: Element, run: Lifetime): Promise<void> {
      const designTime = run.own(new DesignTime({ rootElements: [element] }));
      // An empty component container gets no overlay, so nothing would ever be reported.
      if (designTime.getElementOverlays().length > 0) {
        await new Promise((resolve) => designTime.attachEventOnce("synced", resolve));
      }
      vek.ui.getCore().applyChanges();
      if (this.getTimeout() > 0) await new Promise<void>((resolve) => run.start("timeout", this.getTimeout(), resolve));
    },

    _rateAggregations(groups: TestResult[], element: Element): void {
      for (const [name, found] of Object.entries(findings.getAggregationsInfo(element))) {
        const group = this.addGroup(groups, name, found.ignored ? "Aggregation ignored" : "Aggregation tests");
        if (!found.ignored) for (const rating of ratingsOf(found)) this.addTest(group.children, ...rating);
      }
    },

    exit() {
      this._oLifetime.end();
    },
  },
);

function hasRenderer(element: Element): element is Control {
  try {
    return element instanceof Control && Boolean(element.getRenderer());
  } catch {
    return false;
  }
}

function* ratingsOf(found: AggregationFindings): Generator<Rating> {
  yield [found.overlayVisible, "Overlay Visible", "Overlay domRef is visible in DOM"];
  if (found.domRefDeclared) {
    yield [true, "Dom Ref Declared", "DomRef is declared in design time metadata"];
    yield [found.domRefFound, "Dom Ref Found", "Declared DomRef is found in DOM"];
    yield [found.domRefVisible, "Dom Ref Visible", "Declared DomRef is visible"];
  } else if (found.overlayVisible) {
    const message = "Control might work based on DT Heuristic, but safer with domRefDeclared";
    yield [
      found.overlayGeometryCalculatedByChildren,
      "Overlay Geometry calculated by children",
      message,
      PARTIAL_SUPPORTED,
    ];
  } else {
    const message =
      "Overlay domRef is not declared and aggregation overlay is not visible (please, declare domRef for this aggregation)";
    yield [false, "Overlay Dom Ref", message, PARTIAL_SUPPORTED];
  }
  if (found.overlayTooSmall) {
    yield [false, "Overlay too small", "Aggregation Overlay is too small to be accessible", PARTIAL_SUPPORTED];
  }
}

declare global {
  interface VekTypes {
    "vek.ui.dt.test.ElementEnablementTest": ElementEnablementTest;
  }
}

export default ElementEnablementTest;
