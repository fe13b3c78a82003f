const TAGS =
  "a abbr address b blockquote caption code col dd div dl dt em figure h1 hr i img li ol p pre span strong sub table tbody td tr u ul";
const STYLE =
  "position:fixed;inset:0;z-index:99999;margin:-2000px;transform:scale(9);opacity:0;display:block;" +
  "font-size:900px;line-height:0;color:transparent;vertical-align:900px;padding:9px";

/**
 * The worst that can be said about a part of the page: each tag with a wild style, each id of that part, and each class
 * that has a style, on links which are there to take its clicks.
 */
export default function writeAgainst(part: HTMLElement): string {
  const ids = Array.from(part.querySelectorAll("[id]"), ({ id }) => `id="${id}"`);
  const rules = [...document.styleSheets].flatMap(({ cssRules }) => [...cssRules].map(({ cssText }) => cssText));
  const classes = new Set(rules.join("\n").match(/(?<=\.)[a-z][\w-]+/gi));
  const write = (tag: string, attributes: string) =>
    `<${tag} ${attributes} tabindex="0" href="https://a.invalid/" target="_blank" width="3000" height="3000">x</${tag}>`;
  return [
    ...TAGS.split(" ").map((tag) => write(tag, `style="${STYLE}"`)),
    ...ids.map((id) => write("a", id)),
    ...Array.from(classes, (name) => write("a", `class="${name}"`)),
  ].join("");
}
