export * as default from "topojson-client";
