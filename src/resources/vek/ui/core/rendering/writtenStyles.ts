const DEFERRED = "data-vek-ui-style";

/** A company's policy can refuse the styles in markup. Scripts may set them all the same, once the nodes are there. */
const writtenStyles = {
  /** The attribute that takes them in markup. */
  attribute: "style",

  get areRefused(): boolean {
    return writtenStyles.attribute === DEFERRED;
  },

  start(): void {
    const probe = document.createElement("div");
    probe.innerHTML = '<i style="top: 0"></i>';
    if (!(probe.firstElementChild as HTMLElement).style.length) writtenStyles.attribute = DEFERRED;
  },

  /** To be called whenever markup has been put into the page. */
  apply(): void {
    if (!writtenStyles.areRefused) return;
    for (const node of document.querySelectorAll<HTMLElement>(`[${DEFERRED}]`)) {
      node.style.cssText = node.getAttribute(DEFERRED) ?? "";
      node.removeAttribute(DEFERRED);
    }
  },
};

export default writtenStyles;
