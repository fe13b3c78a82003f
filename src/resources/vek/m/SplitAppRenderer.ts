import Renderer from "vek/ui/core/Renderer";
import SplitContainerRenderer from "./SplitContainerRenderer";

export default Renderer.extend(SplitContainerRenderer);
