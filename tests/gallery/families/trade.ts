/*
 * Supplies one gallery sample: a whole launchpad app, without card padding and 110rem high.
 */
import type { Sample } from "../page";
import { sampleApp } from "../sampleApp";

export default (): Sample[] => [
  {
    title: "Cards over another service",
    layout: "edge",
    height: "110rem",
    controls: [sampleApp("Trade overview", "launchpad.apps.overview.trade")],
  },
];
