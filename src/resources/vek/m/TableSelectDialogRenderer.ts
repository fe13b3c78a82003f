import Renderer from "vek/ui/core/Renderer";
import SelectDialogRenderer from "./SelectDialogRenderer";

const TableSelectDialogRenderer = Renderer.extend(SelectDialogRenderer);

export default TableSelectDialogRenderer;
