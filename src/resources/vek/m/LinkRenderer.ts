/*
 * Draws a link as a single anchor with its escaped text inside. The address comes through the
 * link's own check, so a disabled link is drawn inert, and the classes are the ones that the
 * setters in Link toggle later.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import dirOf from "./helpers/dirOf";
import type Link from "./Link";

export default {
  render(output: RenderManager, link: Link): void {
    const enabled = link.getEnabled();
    output.open("a", {
      root: link,
      class: [
        "vekMLnk",
        link.getSubtle() && "vekMLnkSubtle",
        link.getEmphasized() && "vekMLnkEmphasized",
        !enabled && "vekMLnkDsbl",
        link.getWrapping() && "vekMLnkWrapping",
        !link.getWidth() && "vekMLnkMaxWidth",
      ],
      style: {
        width: link.getWidth(),
        "text-align": Renderer.getTextAlign(link.getTextAlign(), link.getTextDirection()),
      },
      aria: { role: "link", describedby: { value: link._getStressIds().join(" "), append: true } },
      href: link._getAddress(),
      target: link.getTarget() || null,
      disabled: !enabled && "true",
      tabindex: enabled ? 0 : -1,
      title: link.getTooltip_AsString(),
      dir: dirOf(link),
    });
    // Called through `this`, so a renderer that extends this object can replace the content alone.
    this.renderText(output, link);
    output.close("a");
  },

  renderText(output: RenderManager, link: Link): void {
    output.writeEscaped(link.getText());
  },
};
