export { default } from "./index.json";
