export { default } from "./SemanticPage.designtime";
