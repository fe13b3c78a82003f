/*
 * Plays steps of two key users on one shared release and tells them as a story. After a publish
 * step, a fresh third key user opens the form, and the run ends with a fault if her outline
 * differs from the publisher's. The steps run one after another, since both users share the
 * network, the release and the story.
 */
import LocalStore from "vek/ui/fl/local/LocalStore";
import clock from "../clock";
import Network from "../Network";
import tellStory from "../tellStory";
import user from "../user";
import KeyUser, { MOMENT } from "./KeyUser";
import type { TeamStep } from "./keyUserSteps";
import Release from "./Release";

const ROOT = "/odata/adapted/";
const NAMES = ["Ana", "Ben"];

/** Two key users who adapt the same form at once, each in a window of her own. */
export default class TeamWalk {
  private readonly network = new Network(ROOT);
  private readonly release = new Release();
  readonly story: string[] = [];
  private readonly team = NAMES.map((name) => new KeyUser(this.release, (text) => this.story.push(`${name}: ${text}`)));

  /** @returns The story, if somebody sees something else than everyone gets. */
  static take(steps: TeamStep[]): Promise<string | undefined> {
    return tellStory(() => new TeamWalk(), steps);
  }

  async run(steps: TeamStep[]): Promise<string | undefined> {
    const { service } = this.release.startService(ROOT);
    this.network.connect(service, { onCarriedOut: () => () => {}, onFailed() {} });
    for (const one of this.team) await one.open(ROOT, "sync");
    for (const { who, act } of steps) {
      const one = this.team[who];
      // Saving or restoring has to finish before the window closes, because the reopened one
      // starts from what the release then holds.
      if (act.do === "restart") await one.save();
      if (act.do === "restore") await one.restore();
      if (act.do === "restart" || act.do === "restore") {
        this.story.push(`${NAMES[who]}: ${act.do}`);
        one.close();
        await one.open(ROOT, "sync");
      } else await one.adapt(act);
      const { outline } = one.seen;
      // Looks at the last two entries alone: a restart that changes nothing adds its own line, but
      // doesn't repeat the outline before it.
      if (!this.story.includes(outline, -2)) this.story.push(outline);
      const fault = act.do === "publish" ? await this.compare(outline) : undefined;
      if (fault) return fault;
    }
    return undefined;
  }

  private async compare(outline: string): Promise<string | undefined> {
    const colleague = new KeyUser(this.release, () => {});
    await colleague.open(ROOT, "ahead");
    const seen = colleague.seen.outline;
    colleague.end();
    return seen === outline ? undefined : `others see ${seen}`;
  }

  /**
   * Both windows end before the clock moves on, and the network closes last.
   */
  async end(): Promise<void> {
    user.leave();
    for (const one of this.team) one.end();
    await clock.pass(MOMENT);
    this.network.close();
    LocalStore.deleteChanges();
  }
}
