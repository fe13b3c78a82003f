import utils from "../LogonUtils";
import type FlowRunner from "./FlowRunner";

/** Lets one flow run at a time. Who gets a flow's outcome calls `runNextFlow`, once. */
export default class FlowRunnerQueue {
  private readonly runners: FlowRunner[] = [];

  get isRunning(): boolean {
    return this.runners.length > 0;
  }

  add(runner: FlowRunner): void {
    utils.debug(`Queued ${runner.flow.name} ${runner.flow.flowID}`);
    if (this.runners.push(runner) === 1) runner.run();
  }

  runNextFlow(): void {
    this.runners.shift();
    this.runners[0]?.run();
  }
}
