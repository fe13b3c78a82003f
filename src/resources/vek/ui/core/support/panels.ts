/*
 * Describes the state of an inspected app as DOM nodes, one titled section per container.
 * Support's `refresh` passes the app's window to each `describe` and inserts the node it returns.
 * The data is read through that window's own `vek`, while the nodes are created in this page's
 * document. Most sections turn their data into rows for `table`; the control tree is built by
 * recursion, and the debugging section also changes settings in the app.
 */
import type VekElement from "../Element";
import type Registry from "../ElementRegistry";
import type View from "../mvc/View";

/** The window of the app that the tool looks into. */
export type Inspected = Window & typeof globalThis;

/**
 * The position is the numeric log level, so the order must stay: 0 is "Fatal" and 5 is "Trace".
 * The log section looks names up by it, and the debugging section uses it as option value.
 */
const LEVELS = ["Fatal", "Error", "Warning", "Info", "Debug", "Trace"];

/** The sections of the diagnostics page, by the ids of their containers. */
const panels: Record<string, { title: string; describe(app: Inspected): Node }> = {
  vekUiSupportTechInfo: {
    title: "Technical Information",
    describe({ vek, location, navigator }) {
      const core = vek.ui.getCore();
      return table([
        ["Application", location.origin + location.pathname],
        ["Version", vek.ui.version],
        ["Libraries", Object.keys(core.getLoadedLibraries()).join(", ")],
        ["Theme", core.getConfiguration().getTheme()],
        ["Language", core.getConfiguration().getLanguageTag()],
        ["User Agent", navigator.userAgent],
      ]);
    },
  },
  vekUiSupportTrace: {
    title: "Log",
    describe: ({ vek }) =>
      table(
        vek.util.log
          .getLogEntries()
          .map(({ timestamp, level, message, details }) => [
            new Date(timestamp).toLocaleTimeString(),
            LEVELS[level],
            message,
            details,
          ]),
      ),
  },
  vekUiSupportControlTree: {
    title: "Control Tree",
    // Starts from the elements whose parent is missing or has no `getDomRef`; `tree` reaches the
    // others from there. Without this filter a nested element would appear at the top as well as
    // under its parent.
    describe: (app) =>
      tree(elementsOf(app).filter((element) => !(element.getParent() as VekElement | null)?.getDomRef)),
  },
  vekUiSupportDebugging: {
    title: "Debugging",
    describe({ vek: { util } }) {
      const select = create("select", ...LEVELS.map((name, level) => new Option(name, String(level))));
      // Option values are strings, so the level is converted here and turned back into a number on
      // change.
      select.value = String(util.log.getLevel());
      select.onchange = () => util.log.setLevel(Number(select.value));
      const box = Object.assign(create("input"), { type: "checkbox", checked: util.measure.getActive() });
      box.onchange = () => util.measure.setActive(box.checked);
      return create("p", create("label", "Log level", select), create("label", box, "Take measurements"));
    },
  },
  vekUiSupportViewInfo: {
    title: "Views",
    describe: (app) =>
      table(
        (elementsOf(app) as View[])
          .filter((element) => element.sViewName)
          .map((view) => [view.getId(), view.sViewName, view.getControllerName()]),
      ),
  },
  vekUiSupportInteraction: {
    title: "Interactions",
    describe: ({ vek }) =>
      table(
        vek.util.measure
          .getAllInteractionMeasurements()
          .map(({ event, trigger, component, duration }) => [event, trigger, component, inMilliseconds(duration)]),
      ),
  },
  vekUiSupportMessageTest: {
    title: "Messages",
    describe({ vek }) {
      const messages: { type: string; message: string; target: string }[] = vek.ui
        .getCore()
        .getMessageManager()
        .getMessageModel()
        .getProperty("/");
      return table(messages.map(({ type, message, target }) => [type, message, target]));
    },
  },
  vekUiSupportPerf: {
    title: "Performance",
    describe: ({ vek }) =>
      table(vek.util.measure.getAllMeasurements().map(({ id, duration }) => [id, inMilliseconds(duration)])),
  },
};

const inMilliseconds = (duration: number) => `${duration.toFixed(1)} ms`;

/**
 * The registry comes from the app's own module loader, because an import here would give the
 * registry of the tool's window.
 */
function elementsOf({ vek }: Inspected): VekElement[] {
  return Object.values(vek.ui.requireSync<typeof Registry>("vek/ui/core/ElementRegistry").mElements);
}

function create<Tag extends keyof HTMLElementTagNameMap>(tag: Tag, ...children: (Node | string)[]) {
  const node = document.createElement(tag);
  node.append(...children);
  return node;
}

/**
 * Null and undefined become empty cells, while 0 and false are still written out. Cells are
 * appended as strings and so become text nodes: markup in a log message shows as plain characters.
 */
function table(rows: unknown[][]): Node {
  if (rows.length === 0) return create("p", "Nothing to show");
  return create(
    "table",
    ...rows.map((cells) => create("tr", ...cells.map((cell) => create("td", String(cell ?? ""))))),
  );
}

/**
 * Each entry holds the list of its element's children, so the recursion ends at elements without
 * any, which get an empty list.
 */
function tree(elements: VekElement[]): Node {
  const entries = elements.map((element) =>
    create("li", `${element.getMetadata().getName()} `, create("code", element.getId()), tree(element.findElements())),
  );
  return create("ul", ...entries);
}

export default panels;
