export { default } from "./themes/base/fonts/icon-pool-more.json";
