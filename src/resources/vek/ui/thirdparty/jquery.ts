export { default } from "jquery";
