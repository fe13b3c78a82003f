/*
 * Shows the sales dashboard app as a single sample, with a fixed height of 110rem.
 */
import type { Sample } from "../page";
import { sampleApp } from "../sampleApp";

export default (): Sample[] => [
  {
    title: "Cards on a grid",
    layout: "edge",
    height: "110rem",
    controls: [sampleApp("Sales dashboard", "launchpad.apps.overview.dashboard")],
  },
];
