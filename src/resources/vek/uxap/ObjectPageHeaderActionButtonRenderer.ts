/*
 * Draws the button exactly as `ButtonRenderer` does, with no additions.
 */
import ButtonRenderer from "vek/m/ButtonRenderer";
import Renderer from "vek/ui/core/Renderer";

export default Renderer.extend(ButtonRenderer, {});
