import writtenStyles from "vek/ui/core/rendering/writtenStyles";

/** By name; null and undefined stand for "none". */
export type Attributes = Record<string, unknown>;

type Bound = Element & { __data__?: unknown };

const SVG = "http://www.w3.org/2000/svg";
const XLINK = "http://www.w3.org/1999/xlink";
const COORDINATE_LISTS = new Set(["d", "points", "transform"]);

/** What the drawers do with SVG elements. An element carries the datum that it shows. */
const svg = {
  create<Tag extends keyof SVGElementTagNameMap>(tag: Tag, attributes: Attributes = {}): SVGElementTagNameMap[Tag] {
    const node = document.createElementNS(SVG, tag);
    svg.setAttributes(node, attributes);
    return node;
  },

  append<Tag extends keyof SVGElementTagNameMap>(parent: Element, tag: Tag, attributes?: Attributes, text?: string) {
    const node = parent.appendChild(svg.create(tag, attributes));
    if (text) node.textContent = text;
    return node;
  },

  /** The parent's group of that class, appended if there is none yet. */
  group: (parent: Element, className: string): SVGGElement => svg.join(parent, "g", className, [undefined])[0],

  /** Gives the parent one child of the class for each datum. They are matched by position, so children are reused. */
  join<Tag extends keyof SVGElementTagNameMap>(parent: Element, tag: Tag, className: string, data: readonly unknown[]) {
    const nodes = childrenOf(parent, className) as SVGElementTagNameMap[Tag][];
    for (const surplus of nodes.splice(data.length)) surplus.remove();
    data.forEach((datum, index) => {
      nodes[index] ??= svg.append(parent, tag, { class: className });
      (nodes[index] as Bound).__data__ = datum;
    });
    return nodes;
  },

  datumOf: <Datum>(node: EventTarget | null | undefined) => (node as Bound | undefined)?.__data__ as Datum | undefined,

  /** Removes the elements of the class at any depth. */
  removeAll(parent: Element, className: string): void {
    for (const node of parent.querySelectorAll(`.${className}`)) node.remove();
  },

  /** A value that is missing, or that could not be computed, takes its attribute away. */
  setAttributes(node: Element, attributes: Attributes): void {
    for (const name in attributes) {
      const value = attributes[name];
      if (isMissing(value) || (COORDINATE_LISTS.has(name) && String(value).includes("NaN"))) node.removeAttribute(name);
      else if (name === "xlink:href") node.setAttributeNS(XLINK, name, String(value));
      else if (name === "style" && writtenStyles.areRefused) (node as SVGElement).style.cssText = String(value);
      else if (node.getAttribute(name) !== String(value)) node.setAttribute(name, String(value));
    }
  },

  /** The text of a `style` attribute. Values come from data, so none may start a declaration of its own. */
  toStyle(declarations: Attributes): string | undefined {
    let style = "";
    for (const name in declarations) {
      const value = declarations[name];
      if (!isMissing(value) && value !== "" && !String(value).includes(";")) style += `;${name}:${value}`;
    }
    return style.slice(1) || undefined;
  },

  /** The tooltip, as the first child. Without a text an earlier one goes. */
  setTitle(node: Element, text: string | undefined): void {
    const title = node.firstElementChild?.localName === "title" ? node.firstElementChild : undefined;
    if (text === undefined) title?.remove();
    else if (title?.textContent !== text)
      (title ?? node.insertBefore(svg.create("title"), node.firstChild)).textContent = text;
  },
};

const isMissing = (value: unknown) =>
  value === null || value === undefined || (typeof value === "number" && !Number.isFinite(value));

function childrenOf(parent: Element, className: string): Element[] {
  const nodes = [];
  for (let node = parent.firstElementChild; node; node = node.nextElementSibling) {
    if (node.classList.contains(className)) nodes.push(node);
  }
  return nodes;
}

export default svg;
