export * as default from "d3-geo";
