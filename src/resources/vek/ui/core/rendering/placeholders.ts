export interface Identified {
  getId(): string;
}

const RenderPrefixes = { Invisible: "vek-ui-invisible-", Dummy: "vek-ui-dummy-" } as const;

/** The nodes that keep the place of markup which is not there. */
const placeholders = {
  RenderPrefixes,

  invisibleId: (element: Identified): string => RenderPrefixes.Invisible + element.getId(),

  /** The node that stands for the element: that of an invisible one, or a stand-by. */
  find: (element: Identified): HTMLElement | null =>
    document.getElementById(placeholders.invisibleId(element)) ??
    document.getElementById(RenderPrefixes.Dummy + element.getId()),

  createStandBy: (id: string): HTMLElement =>
    Object.assign(document.createElement("div"), { id: RenderPrefixes.Dummy + id, className: "vekUiHidden" }),
};

export default placeholders;
