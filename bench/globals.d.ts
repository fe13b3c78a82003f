// What a benchmark's page has. The framework is reached by names, as in an app without a build.
// biome-ignore lint/suspicious/noExplicitAny: see above.
declare const vek: any;
declare const agGrid: typeof import("ag-grid-community");

interface Performance {
  memory: { usedJSHeapSize: number };
}

/** When the client's first button could be pressed; see start.js. */
interface Window {
  pressable?: number;
  /** Of the page; see steps.js. */
  changes: { at: number; nodes: Set<Element | null> }[];
  watch?: MutationObserver;
}
