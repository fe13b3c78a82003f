import unfinished from "vek/ui/base/unfinished";
import log from "vek.util.log";
import measure from "vek.util.measure";
import script from "vek.util.script";
import trace from "vek.util.trace";
import coreEvents from "./coreEvents";
import coreModels from "./coreModels";
import runAll from "./rendering/runAll";
import UIArea from "./UIArea";

const STATIC_AREA_ID = "vek-ui-static";

let tasks: (() => void)[] = [];
let timer: ReturnType<typeof setTimeout> | undefined;
/** A drawing was asked for and has not begun. */
let isRequested = false;
/** The Core chooses the moment of the first run; no timer starts one before. */
let hasRun = false;

/** Keeps the UI areas, and draws all that has changed in them in one run. */
const RenderLoop = {
  /** The passes that one run may take; with 0 it takes one, whatever is left. */
  MAX_RENDERING_ITERATIONS: 20,
  mUIAreas: Object.create(null) as Record<string, UIArea>,
  _bRendering: false,

  /** While a drawing is due: its timer, or the Core if the present run will see to it. */
  get _sRerenderTimer(): unknown {
    return timer ?? (isRequested ? vek.ui.getCore() : undefined);
  },

  createUIArea(nodeOrId: HTMLElement | string): UIArea {
    if (!nodeOrId) throw new Error("oDomRef must not be null");
    const node = typeof nodeOrId === "string" ? findNode(nodeOrId) : nodeOrId;
    node.id ||= script.uid();
    const known = RenderLoop.mUIAreas[node.id];
    if (known) {
      known.setRootNode(node);
      return known;
    }
    const area = new UIArea(vek.ui.getCore(), node);
    RenderLoop.mUIAreas[node.id] = area;
    coreModels._propagateModelsTo(area);
    return area;
  },

  getUIArea(nodeOrId?: Element | string | null): UIArea | null {
    return RenderLoop.mUIAreas[(typeof nodeOrId === "string" ? nodeOrId : nodeOrId?.id) ?? ""] ?? null;
  },

  removeUIArea(area: UIArea): void {
    if (RenderLoop.mUIAreas[area.getId()] === area) delete RenderLoop.mUIAreas[area.getId()];
  },

  /** The node for popups and for texts that many controls share. It is a UI area, too. */
  getStaticAreaRef(): HTMLElement {
    let node = document.getElementById(STATIC_AREA_ID);
    if (!node) {
      if (!document.body) throw new Error("DOM is not ready yet. Static UIArea cannot be created.");
      node = document.body.appendChild(Object.assign(document.createElement("div"), { id: STATIC_AREA_ID }));
    }
    RenderLoop.createUIArea(node);
    return node;
  },

  getStaticArea: (): UIArea => RenderLoop.createUIArea(STATIC_AREA_ID),

  /** The task runs once, before the next pass. */
  addPrerenderingTask(task: () => void): void {
    tasks.push(task);
    RenderLoop.request();
  },

  runPrerenderingTasks(): void {
    const due = tasks;
    tasks = [];
    runAll(due, (task) => task());
  },

  /** Asks for another pass of the present run, or else for a run. */
  request(): void {
    isRequested = true;
    if (hasRun && !RenderLoop._bRendering) timer ??= setTimeout(() => RenderLoop.renderPendingUIUpdates());
  },

  renderPendingUIUpdates(reason = "by timer"): void {
    log.debug(`Render pending UI updates: start (${reason})`);
    measure.start("renderPendingUIUpdates", "Render pending UI updates in all UIAreas");
    const wasRendering = RenderLoop._bRendering;
    let hasDrawn = false;
    hasRun = RenderLoop._bRendering = true;
    try {
      runAll(steps(), (step) => {
        if (step()) hasDrawn = true;
      });
    } finally {
      RenderLoop._bRendering = wasRendering;
      // What has only been removed was not drawn.
      unfinished.afterDrawing();
      if (isRequested) RenderLoop.request();
      measure.end("renderPendingUIUpdates");
    }
    trace.interaction.notifyStepEnd();
    if (hasDrawn) coreEvents.fireEvent("UIUpdated");
    log.debug("Render pending UI updates: finished");
  },
};

/** The steps of one run; each tells whether it has drawn something. */
function* steps(): Generator<() => unknown> {
  const limit = RenderLoop.MAX_RENDERING_ITERATIONS;
  let pass = 0;
  do {
    clearTimeout(timer);
    timer = undefined;
    isRequested = false;
    if (++pass > limit && limit > 0) {
      throw new Error(
        `Rendering has been re-started too many times (${pass}). Add URL parameter vek-ui-xx-debugRendering=true for a detailed analysis.`,
      );
    }
    if (pass > 1) log.debug(`Render pending UI updates: iteration ${pass}`);
    yield RenderLoop.runPrerenderingTasks;
    // What the tasks have changed is drawn in this pass.
    isRequested = tasks.length > 0;
    for (const area of Object.values(RenderLoop.mUIAreas)) yield () => area.rerender();
  } while (isRequested && limit > 0);
}

function findNode(id: string): HTMLElement {
  const node = id === STATIC_AREA_ID ? RenderLoop.getStaticAreaRef() : document.getElementById(id);
  if (!node) throw new Error(`DOM element with ID '${id}' not found in page, but application tries to insert content.`);
  return node;
}

export default RenderLoop;
