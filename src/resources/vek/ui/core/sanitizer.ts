import purifier from "vek/ui/thirdparty/dompurify";
import encoder from "vek.util.encoder";

/** Gets a tag's name in lower case and its attributes as name, value, name, value…; gives those to keep, or nothing to refuse the tag. */
export type TagPolicy = (tag: string, attributes: string[]) => string[] | null | undefined;
/** Gives the address to write, or nothing to refuse it. */
export type UrlChecker = (url: string) => string | null | undefined;

/** Text and its structure. Nothing that runs, loads a page, asks for input or styles the rest of the page. */
const TAGS = (
  "a abbr address b bdi bdo blockquote br caption cite code col colgroup dd del dfn div dl dt em figcaption figure " +
  "h1 h2 h3 h4 h5 h6 hr i img ins kbd li mark ol p pre q s samp small span strong sub sup table tbody td tfoot th " +
  "thead time tr u ul var wbr"
).split(" ");
/** No ids: by them controls find their parts, and labels their fields. */
const ATTRIBUTES =
  "alt class colspan datetime dir height href lang rel rowspan scope src start style target title width".split(" ");
/** What they stand for belongs to the framework's own parts: a look, a place, a meaning for its scripts. */
const OWN_CLASSES = /^(vek|korv|ovp|vr[A-Z]|easyScan|CodeMirror)/;
const URL_ATTRIBUTES = ["href", "src"];
/** None of these lets a text leave its place or fetch anything. */
const STYLES =
  /^(color|background-color|font-|text-(align|decoration|transform)|line-height|letter-spacing|white-space|text-wrap|vertical-align|list-style-type|padding|border-(?!image)|(max-)?(width|height))/;

/** Makes markup from apps and servers fit for the page. Whatever a policy says, no script comes through. */
const sanitizer = {
  /** @param tags Allows only these, where the caller wants fewer than usual. */
  sanitize(markup: string, tags?: readonly string[]): string {
    const usual = sanitizer.makeTagPolicy();
    const policy: TagPolicy = (tag, attributes) => (!tags || tags.includes(tag) ? usual(tag, attributes) : null);
    return sanitizer.sanitizeWithPolicy(markup, policy);
  },

  makeTagPolicy(checkUrl: UrlChecker = (url) => (encoder.validateUrl(url) ? url : null)): TagPolicy {
    const clean = (name: string, value: string) => {
      if (!ATTRIBUTES.includes(name)) return null;
      if (URL_ATTRIBUTES.includes(name)) return checkUrl(value);
      if (name === "class") return cleanClasses(value);
      return name === "style" ? cleanStyle(value) : value;
    };
    return (tag, attributes) => {
      if (!TAGS.includes(tag.toLowerCase())) return null;
      return pairsOf(attributes).flatMap(([name, given]) => {
        const value = clean(name.toLowerCase(), given);
        return typeof value === "string" ? [name, value] : [];
      });
    };
  },

  /** A refused tag goes, and leaves what it held. */
  sanitizeWithPolicy(markup: string, policy: TagPolicy): string {
    const options = { USE_PROFILES: { html: true }, FORBID_TAGS: ["style", "template"], ADD_ATTR: ["target"] };
    const body = purifier.sanitize(markup, { ...options, RETURN_DOM: true }) as HTMLElement;
    const idsOf = () => new Set(Array.from(body.querySelectorAll("[id]"), ({ id }) => `#${id}`));
    const givenIds = idsOf();
    for (const node of body.querySelectorAll("*")) {
      const given = [...node.attributes].flatMap(({ name, value }) => [name, value]);
      const kept = policy(node.localName, given);
      for (const name of node.getAttributeNames()) node.removeAttribute(name);
      for (const [name, value] of pairsOf(kept ?? [])) node.setAttribute(name, value);
      if (node.hasAttribute("target")) node.setAttribute("rel", withoutOpener(node.getAttribute("rel")));
      if (!kept) node.replaceWith(...node.childNodes);
    }
    // A link to a place in the text that can't be found any more would lead the app elsewhere.
    const keptIds = idsOf();
    for (const link of body.querySelectorAll("[href]")) {
      const target = link.getAttribute("href") ?? "";
      if (givenIds.has(target) && !keptIds.has(target)) link.removeAttribute("href");
    }
    completeLists(body, "li", "ul", "ul, ol");
    completeLists(body, "dt, dd", "dl", "dl");
    return purifier.sanitize(body.innerHTML, options);
  },
};

/** In a row of the page that is a list's entry itself, an entry without a list of its own would end that row. */
function completeLists(body: HTMLElement, entries: string, listTag: string, lists: string): void {
  let list: Element | undefined;
  for (const entry of body.querySelectorAll(entries)) {
    if (entry.closest(lists)) continue;
    if (!list || entry.previousSibling !== list) {
      list = document.createElement(listTag);
      entry.before(list);
    }
    list.append(entry);
  }
}

/** The page in another window, which the markup's author has chosen, could otherwise replace this one. */
function withoutOpener(relations: string | null): string {
  const others = (relations ?? "").split(/\s+/).filter((relation) => relation && !/^(no)?opener$/i.test(relation));
  return [...others, "noopener"].join(" ");
}

function pairsOf(list: string[]): string[][] {
  return list.flatMap((name, index) => (index % 2 === 0 ? [[name, list[index + 1]]] : []));
}

const cleanClasses = (names: string) =>
  names
    .split(/\s+/)
    .filter((name) => name && !OWN_CLASSES.test(name))
    .join(" ") || null;

function cleanStyle(text: string): string | null {
  const { style } = document.createElement("span");
  style.cssText = text;
  for (const name of [...style]) if (!STYLES.test(name)) style.removeProperty(name);
  return style.cssText || null;
}

export default sanitizer;
