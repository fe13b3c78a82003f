/*
 * Draws as NavContainerRenderer does, with background hooks made for the class vekMAppBG.
 */
import Renderer from "vek/ui/core/Renderer";
import NavContainerRenderer from "./NavContainerRenderer";
import appRoot from "./navigation/appRoot";

export default Renderer.extend(NavContainerRenderer, appRoot.backgroundHooks("vekMAppBG"));
