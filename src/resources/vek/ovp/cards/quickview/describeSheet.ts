import templates from "../generic/templates";
import factSheet from "./factSheet";

export default templates.helper((card) => ({ ...factSheet.headerOf(card), groups: factSheet.groupsOf(card) }));
