import type Element from "vek/ui/core/Element";
import Change, { type ChangeRecord } from "vek/ui/fl/Change";
import type FlexController from "vek/ui/fl/FlexController";
import FlexControllerFactory from "vek/ui/fl/FlexControllerFactory";
import Settings from "vek/ui/fl/registry/Settings";
import TransportSelection from "vek/ui/fl/transport/TransportSelection";
import Transports from "vek/ui/fl/transport/Transports";
import FlexUtils from "vek/ui/fl/Utils";
import log from "vek.util.log";
import type BaseCommand from "../command/BaseCommand";
import FlexCommand from "../command/FlexCommand";
import type Stack from "../command/Stack";
import messages from "./messages";

const APPLY_ERROR = ["HEADER_TRANSPORT_APPLYSAVE_ERROR", "MSG_TRANSPORT_APPLYSAVE_ERROR"] as const;

/** Another user's change may have taken the command's control away. */
function attempt(step: () => void): void {
  try {
    step();
  } catch (error) {
    log.error("A step could not be brought up to the stored changes", String(error));
  }
}

/** Saves, transports and discards the changes of an app, and tells the user of each failure. */
export default class ChangeKeeper {
  /** Found while the app lives: its last changes are saved when it has ended. */
  private readonly controller: FlexController;

  constructor(private readonly root: Element) {
    this.controller = FlexControllerFactory.createForControl(root);
  }

  /** The saved commands leave the stack. @returns False after a failure, which keeps them for another try. */
  async save(stack: Stack): Promise<boolean> {
    return Boolean(await this.store(stack));
  }

  /** @returns What has been stored, or nothing after a failure. */
  private async store(stack: Stack): Promise<Change[] | undefined> {
    // With the app gone, metadata that a command waits for may never come.
    const appEnded = new Promise<void>((resolve) => this.root.lifetime.renew("save").own(resolve));
    await Promise.race([stack.whenExecuted(), appEnded]);
    const held = stack.getCommands();
    const stored: Change[] = [];
    try {
      for (const commands of stack.getSteps()) {
        const parts = commands.map((command) => ({ change: this.changeOf(command), takeBack: () => command.undo() }));
        this.controller.addStep(parts);
        stored.push(...parts.map(({ change }) => change));
      }
      await this.controller.saveAll();
    } catch (error) {
      log.error("Failed to transfer runtime adaptation changes to layered repository", messages.reasonOf(error));
      const { root } = this;
      if (root.bIsDestroyed) void messages.showError("HEADER_SAVE_ERROR", "MSG_CHANGES_LOST", error);
      else void messages.showError("HEADER_SAVE_ERROR", "MSG_LAYREP_TRANSFER_ERROR", error, root);
      return undefined;
    }
    log.info("Runtime adaptation successfully transfered changes to layered repository");
    // What the user has done meanwhile is still to be saved.
    for (const command of held) stack.removeCommand(command);
    return stored;
  }

  private changeOf(command: BaseCommand): Change {
    const data = command instanceof FlexCommand ? command.getPreparedActionData() : undefined;
    if (data) return FlexCommand.changeOf(data);
    return this.controller.createChange(command.serialize() as ChangeRecord, command._getElement() as Element);
  }

  async transport(stack: Stack): Promise<void> {
    const own = await this.store(stack);
    if (!own) return;
    let changes: Change[];
    try {
      changes = await this.controller.getComponentChanges();
    } catch (error) {
      log.error(`Changes could not be applied or saved: ${error}`);
      await messages.showError(...APPLY_ERROR, error);
      return;
    }
    await this.catchUp(stack, changes);
    try {
      if (changes.length > 0 && !(await this.handOn(changes))) return;
      if (own.some((change) => this.controller.leavesOut(change))) messages.warn("MSG_CHANGES_LEFT_OUT");
      else messages.showToast("MSG_TRANSPORT_SUCCESS");
    } catch (error) {
      log.error(`transport error${error}`);
      await messages.showError("HEADER_TRANSPORT_ERROR", "MSG_TRANSPORT_ERROR", error);
    }
  }

  /**
   * The user is to see what everyone gets at the next start, also where others have stored changes since this one.
   * What has been done since the save stays on top.
   */
  private async catchUp(stack: Stack, changes: Change[]): Promise<void> {
    if (this.controller.showsStoredChanges(changes)) return;
    let steps = 0;
    for (; stack.canUndo(); steps++) attempt(() => stack.undo());
    this.controller.catchUp(changes);
    for (; steps > 0; steps--) {
      attempt(() => stack.redo());
      await stack.whenExecuted();
    }
  }

  /** @returns False where the user keeps the changes local. */
  private async handOn(changes: Change[]): Promise<boolean> {
    const choice = await new TransportSelection().openTransportSelection(null, this.root);
    if (!choice?.transport || choice.packageName === Change.LOCAL_PACKAGE) return false;
    const transports = new Transports();
    const changeIds = transports._convertToChangeTransportData(changes);
    await transports.makeChangesTransportable({ transportId: choice.transport, changeIds });
    for (const change of changes.filter((other) => other.getPackage() === Change.LOCAL_PACKAGE)) {
      change.setResponse({ ...change.getDefinition(), packageName: "" });
    }
    return true;
  }

  /** @returns Whether all stored changes are gone. */
  async discard(): Promise<boolean> {
    try {
      const changes = (await this.controller.getComponentChanges()).filter(
        (change) => change.getLayer() === FlexUtils.getCurrentLayer(),
      );
      const settings = await Settings.getInstance(FlexUtils.getComponentClassName(this.root));
      if (settings.allowsTransports()) await new TransportSelection().setTransports(changes, this.root);
      await this.controller.discardChanges(changes);
      return true;
    } catch (error) {
      await messages.showError("HEADER_RESTORE_FAILED", "MSG_RESTORE_FAILED", error);
      return false;
    }
  }
}
