/** Colours that only the browser can work out, which charts and canvases could not read. */
const COMPUTED_COLOR = /^(light-dark|color-mix)\(/;

/** The theme's parameters, which are the custom properties of the page's root element. */
const Parameters = {
  /**
   * The value of a parameter such as "vekUiHighlight"; nothing while its style sheet has not been applied.
   * A control's name and a colon may stand before it.
   */
  get(parameter: string): string | undefined {
    const name = parameter.slice(parameter.indexOf(":") + 1);
    const value = getComputedStyle(document.documentElement).getPropertyValue(`--${name}`).trim();
    return COMPUTED_COLOR.test(value) ? computeColor(value) : value || undefined;
  },

  /** The address in a parameter that holds a quoted text or a `url()`. */
  _getThemeImage(name: string): string | undefined {
    return /^(?:url\(|["'])["']?(.+?)["']?\)?$/.exec(Parameters.get(name) ?? "")?.[1];
  },
};

function computeColor(value: string): string {
  const probe = document.head.appendChild(document.createElement("meta"));
  probe.style.color = value;
  const { color } = getComputedStyle(probe);
  probe.remove();
  const mixed = /^color\(srgb (\S+) (\S+) ([^\s)]+)(?: \/ ([^)]+))?\)$/.exec(color);
  if (!mixed) return color;
  return `rgba(${mixed.slice(1, 4).map((share) => Math.round(Number(share) * 255))},${mixed[4] ?? 1})`;
}

export default Parameters;
