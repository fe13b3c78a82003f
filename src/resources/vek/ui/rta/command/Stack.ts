import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import log from "vek.util.log";
import "./BaseCommand";
import type BaseCommand from "./BaseCommand";
import CompositeCommand from "./CompositeCommand";

interface Stack extends Declared<typeof Stack> {
  /** The index of the command that runs next. Those above it have run. */
  _iNext: number;
  _bUndone: boolean;
  /** Ends with the last of the commands that take their time. */
  _oRuns: Promise<void>;
}

const leavesOf = (command: BaseCommand): BaseCommand[] => command.getCommands?.().flatMap(leavesOf) ?? [command];

/** The commands of one session, newest first. */
const Stack = defineClass("vek.ui.rta.command.Stack").extends(
  ManagedObject,
  {
    library: "vek.ui.rta",
    aggregations: { commands: { type: "vek.ui.rta.command.BaseCommand" } },
    events: { modified: {} },
  },
  {
    init() {
      this._iNext = -1;
      this._bUndone = false;
      this._oRuns = Promise.resolve();
    },

    /** After an undo, what could have been redone is dropped. */
    push(command: BaseCommand, isExecuted?: boolean): void {
      if (!command) throw new Error("There is no command to push.");
      while (this._bUndone && this._iNext > -1) this.pop();
      this._bUndone = false;
      this.insertAggregation("commands", command, isExecuted ? this._iNext + 1 : 0);
      if (!isExecuted) this._iNext++;
      this.fireModified();
    },

    pushExecutedCommand(command: BaseCommand): void {
      this.push(command, true);
    },

    pushAndExecute(command: BaseCommand): void {
      this.push(command);
      this.execute();
    },

    top(): BaseCommand | undefined {
      return this.getCommands()[0];
    },

    pop(): BaseCommand | null {
      return this.isEmpty() ? null : this.removeCommand(0);
    },

    removeCommand(which?: BaseCommand | string | number | null, suppress?: boolean): BaseCommand | null {
      const index = this.getCommands().findIndex((own, position) => [own, own.getId(), position].includes(which ?? -1));
      if (index < 0) return null;
      if (index <= this._iNext) this._iNext--;
      const removed = this.removeAggregation<BaseCommand>("commands", index, suppress);
      this.fireModified();
      return removed;
    },

    removeAllCommands(suppress?: boolean): BaseCommand[] {
      const removed = this.removeAllAggregation<BaseCommand>("commands", suppress);
      this._iNext = -1;
      this.fireModified();
      return removed;
    },

    isEmpty(): boolean {
      return this.getCommands().length === 0;
    },

    /** A command that fails leaves the stack, also one that fails later. */
    execute(): void {
      const command = this.getCommands()[this._iNext];
      if (!command) return;
      try {
        const run = Promise.resolve(command.execute()).catch((error) => {
          log.error(`The command ${command.getName()} has failed`, String(error));
          this.removeCommand(command);
        });
        const others = this._oRuns;
        this._oRuns = run.then(() => others);
      } catch (error) {
        this.removeCommand(command);
        throw error;
      }
      this._iNext--;
      this.fireModified();
    },

    /** Until then a command may lack the changes that it consists of. */
    async whenExecuted(): Promise<void> {
      for (let runs: unknown; runs !== this._oRuns; await runs) runs = this._oRuns;
    },

    /** A command that fails, since its control is gone, counts as undone: those before it still can be. */
    undo(): void {
      if (!this.canUndo()) return;
      this._bUndone = true;
      this._iNext++;
      try {
        this.getCommands()[this._iNext].undo();
      } finally {
        this.fireModified();
      }
    },

    redo(): void {
      this.execute();
    },

    canUndo(): boolean {
      return this._iNext + 1 < this.getCommands().length;
    },

    canRedo(): boolean {
      return this._iNext > -1;
    },

    /**
     * Those that have run, oldest first, and each with the parts that it needs. What the user has only done in one go, such
     * as removing three fields, is as many steps.
     */
    getSteps(): BaseCommand[][] {
      return this.getCommands()
        .slice(this._iNext + 1)
        .reverse()
        .flatMap((command) => (command instanceof CompositeCommand ? command.getCommands() : command))
        .map(leavesOf);
    },

    getSerializableCommands(): BaseCommand[] {
      return this.getSteps().flat();
    },

    serialize(): (object | undefined)[] {
      return this.getSerializableCommands().flatMap((command) => command.serialize());
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.Stack": Stack;
  }
}

export default Stack;
