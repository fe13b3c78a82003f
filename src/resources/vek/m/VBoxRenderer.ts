/*
 * Draws just as `FlexBoxRenderer` does, adding nothing.
 */
import Renderer from "vek/ui/core/Renderer";
import FlexBoxRenderer from "./FlexBoxRenderer";

export default Renderer.extend(FlexBoxRenderer);
