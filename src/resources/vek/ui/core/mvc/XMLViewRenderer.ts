import type Control from "../Control";
import RenderManager from "../RenderManager";
import fillPlaces from "./fillPlaces";
import KeptMarkup from "./KeptMarkup";
import ViewRenderer from "./ViewRenderer";
import type XMLView from "./XMLView";

const XMLViewRenderer = {
  render(output: RenderManager, view: XMLView): void {
    const content = contentOf(view);
    const controls = content.filter((entry) => typeof entry !== "string");
    const root = view.getDomRef();
    if (root?.hasAttribute("data-vek-ui-preserve")) renderControls(output, view, controls, root);
    else renderAll(output, view, content);
    view._aDrawnControls = controls;
  },
};

/** The XML's own HTML, with the view's present content in the places of its controls. */
function contentOf(view: XMLView): (string | Control)[] {
  const parsed = view._aParsedContent ?? [];
  const { places, rest } = fillPlaces(parsed, view.getContent());
  return [...parsed.flatMap((entry) => (typeof entry === "string" ? entry : (places.get(entry) ?? []))), ...rest];
}

function renderAll(output: RenderManager, view: XMLView, content: (string | Control)[]): void {
  const hasWrapper = !view.isSubView();
  if (hasWrapper) {
    const mark = !view.oAsyncState?.suppressPreserve && view.getId();
    ViewRenderer.openRoot(output, view).attributes({ "data-vek-ui-preserve": mark }).openEnd();
  }
  for (const entry of content) {
    if (typeof entry === "string") output.write(entry);
    else output.renderControl(entry);
    if (typeof entry !== "string" && !entry.bOutput) openStandBy(output, entry).close("div");
  }
  if (hasWrapper) output.close("div");
}

/** Only the controls are written, into a hidden holder. They take their places in the kept HTML afterwards. */
function renderControls(output: RenderManager, view: XMLView, controls: Control[], root: HTMLElement): void {
  output.renderControl(view._getNotifier());
  openStandBy(output, view).renderControls(controls).close("div");
  // Last, so that the controls have found their markup in the page when they prepared for the drawing.
  view._oKeptMarkup = new KeptMarkup(view, root, controls);
}

function openStandBy(output: RenderManager, control: Control): RenderManager {
  return output.write(`<div id="${RenderManager.RenderPrefixes.Dummy}${control.getId()}" class="vekUiHidden">`);
}

export default XMLViewRenderer;
