/*
 * Renders a link's file name in two spans, the second holding the last letters and the extension.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type Link from "../Link";
import LinkRenderer from "../LinkRenderer";
import fileNames from "./fileNames";

/** In letters, before the extension. */
const END = 6;

const FileLinkRenderer = Renderer.extend(LinkRenderer, {
  renderText(output: RenderManager, link: Link): void {
    const { name, extension } = fileNames.split(link.getText());
    // Splits by code points, so no surrogate pair is cut in half.
    const letters = Array.from(name);
    output.open("bdi", { class: "vekMUCFileNameParts" });
    // Names of up to six letters leave this span empty.
    output.element("span", {}, letters.slice(0, -END).join(""));
    output.element("span", {}, letters.slice(-END).join("") + extension).close("bdi");
  },
});

export default FileLinkRenderer;
