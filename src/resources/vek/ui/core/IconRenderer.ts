/*
 * Draws an icon as one span that carries its glyph in a data attribute and its font in the style.
 * The glyph comes from IconPool. Colours take two ways: members of `IconColor` become classes,
 * while CSS colours go into the style. Those for hover and press become custom properties, each
 * with a class of the same name.
 */
import log from "vek.util.log";
import type Icon from "./Icon";
import IconPool from "./IconPool";
import library from "./library";
import type RenderManager from "./RenderManager";

const isSemantic = (color: string) => Object.hasOwn(library.IconColor, color);

/** Nothing but a colour gets into the style. */
const cssColor = (color: string) => (color && !isSemantic(color) && CSS.supports("color", color) ? color : undefined);

/** For the colours of hover and press, which the style sheet takes from custom properties. */
function stateColor(color: string): string | undefined {
  if (!isSemantic(color)) return cssColor(color);
  // "Contrast" gives `var(--vekTextOnFill)`, and any other member is put in by its own name.
  // "Default" sets nothing.
  return color === "Default" ? undefined : `var(--vek${color === "Contrast" ? "TextOnFill" : color})`;
}

const IconRenderer = {
  render(output: RenderManager, icon: Icon): void {
    // The address is checked first because `getIconInfo` also takes bare names: a source of "add"
    // would find a glyph there, but here it leads to the warning and a span without one.
    const info = IconPool.isIconURI(icon.getSrc()) ? IconPool.getIconInfo(icon.getSrc()) : undefined;
    if (icon.getSrc() && !info) log.warning(`There is no icon "${icon.getSrc()}"`, String(icon));
    const [color, background] = [icon.getColor(), icon.getBackgroundColor()];
    // States without a colour drop out here, so neither their property nor their class is written.
    const states = Object.entries({
      vekUiIconHoverColor: stateColor(icon.getHoverColor()),
      vekUiIconHoverBG: stateColor(icon.getHoverBackgroundColor()),
      vekUiIconActiveColor: stateColor(icon.getActiveColor()),
      vekUiIconActiveBG: stateColor(icon.getActiveBackgroundColor()),
    }).filter(([, value]) => value);

    output.open("span", {
      root: icon,
      aria: icon._getAccessibilityAttributes(),
      title: icon.getTooltip_AsString() || (icon.getUseIconTooltip() && info?.text) || null,
      tabindex: icon._isTabStop() && 0,
      "data-vek-ui-icon-content": info?.content,
      style: {
        "font-family": info && `'${info.fontFamily}'`,
        width: icon.getWidth(),
        height: icon.getHeight(),
        "line-height": icon.getHeight(),
        color: cssColor(color),
        "background-color": cssColor(background),
        "font-size": icon.getSize(),
        ...Object.fromEntries(states.map(([name, value]) => [`--${name}`, value])),
      },
      class: [
        "vekUiIcon",
        info && !info.suppressMirroring && "vekUiIconMirrorInRTL",
        icon.hasListeners("press") && "vekUiIconPointer",
        isSemantic(color) && `vekUiIconColor${color}`,
        isSemantic(background) && `vekUiIconBGColor${background}`,
        states.map(([name]) => name),
      ],
    });
    // The same condition as in the icon's `onBeforeRendering`, which makes sure that the text
    // exists by now.
    if (icon.getAriaLabelledBy().length) output.renderControl(icon._getInvisibleText());
    output.close("span");
  },
};

export default IconRenderer;
