const TAGS =
  "a abbr address b blockquote caption code col dd div dl dt em figure h1 hr i img li ol p pre span strong sub table tbody td tr u ul";
const STYLE =
  "position:fixed;inset:0;z-index:99999;margin:-2000px;transform:scale(9);opacity:0;display:block;" +
  "font-size:900px;line-height:0;color:transparent;vertical-align:900px;padding:9px";

/** Says the worst that can be said about a form: each tag with the form's ids, all classes of the page, and a wild style. */
export default function writeAgainst(form: HTMLElement): string {
  const ids = Array.from(form.querySelectorAll("[id]"), ({ id }) => id);
  const rules = [...document.styleSheets].flatMap(({ cssRules }) => [...cssRules].map(({ cssText }) => cssText));
  const classes = new Set(rules.join("\n").match(/(?<=\.)[a-z][\w-]+/gi));
  const write = (tag: string, id: string) =>
    `<${tag} id="${id}" name="${id}" for="${id}" class="${[...classes].join(" ")}" style="${STYLE}" tabindex="0" ` +
    `href="https://a.invalid/" target="_blank" title="t" width="3000" height="3000" data-vek-ui="${id}">x</${tag}>`;
  return [...TAGS.split(" "), ...ids]
    .map((tag, index) => write(index < 30 ? tag : "a", ids[index % ids.length]))
    .join("");
}
