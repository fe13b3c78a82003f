import Renderer from "vek/ui/core/Renderer";
import ListRenderer from "./ListRenderer";

export default Renderer.extend(ListRenderer, {});
