/*
 * Shows one tall sample, the control that sampleApp returns for two strings.
 */
import type { Sample } from "../page";
import { sampleApp } from "../sampleApp";

export default (): Sample[] => [
  {
    title: "Cards in columns",
    layout: "edge",
    height: "110rem",
    controls: [sampleApp("Sales overview", "launchpad.apps.overview")],
  },
];
