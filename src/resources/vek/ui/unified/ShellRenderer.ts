/*
 * Gives `Shell` the markup of `ShellLayoutRenderer` with nothing overridden.
 */
import Renderer from "vek/ui/core/Renderer";
import ShellLayoutRenderer from "./ShellLayoutRenderer";

export default Renderer.extend(ShellLayoutRenderer, {});
