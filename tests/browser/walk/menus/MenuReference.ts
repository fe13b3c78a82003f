/** An item as the user knows it. */
export interface Entry {
  text: string;
  isOff?: boolean;
  entries?: Entry[];
}

interface Level {
  entries: Entry[];
  at: Entry;
}

/** What a button with a menu, and the field after it, are to make of each key: once, in the order of the keys. */
export default class MenuReference {
  readonly chosen: Entry[] = [];
  text = "";
  focus: "button" | "field" = "button";
  private levels: Level[] = [];
  /** Tab selects what stands in a field, and the next letter replaces it. */
  private isSelected = false;

  constructor(readonly entries: Entry[]) {}

  /** The items that are reached in the menus that are open. */
  get way(): string[] {
    return this.levels.map(({ at }) => at.text);
  }

  close(): void {
    this.levels = [];
    this.focus = "button";
  }

  presses(key: string): void {
    const level = this.levels.at(-1);
    if (level) this.pressesIn(level, key);
    else if (this.focus === "field") {
      if (key.length === 1) this.text = this.isSelected ? key : this.text + key;
      this.isSelected = false;
    } else if (key === "Tab") {
      this.focus = "field";
      this.isSelected = true;
    } else if (key === "Enter" || key === " ") this.open(this.entries);
  }

  private open(entries: Entry[]): void {
    this.levels.push({ entries, at: entries.find(({ isOff }) => !isOff) as Entry });
  }

  private pressesIn(level: Level, key: string): void {
    const open = level.entries.filter((entry) => !entry.isOff || entry === level.at);
    const place = open.indexOf(level.at);
    const { entries } = level.at;
    if (key === "ArrowDown") level.at = open[(place + 1) % open.length];
    else if (key === "ArrowUp") level.at = open.at(place - 1) as Entry;
    else if (key === "Home") level.at = open[0];
    else if (key === "End") level.at = open.at(-1) as Entry;
    else if (key === "ArrowRight" && entries) this.open(entries);
    else if (key === "ArrowLeft" && this.levels.length > 1) this.levels.pop();
    else if (key === "Escape" || key === "Tab") this.levels.pop();
    else if (key === "Enter" || key === " ") this.choose(level.at);
  }

  private choose(entry: Entry): void {
    if (entry.isOff) return;
    this.chosen.push(entry);
    if (entry.entries) this.open(entry.entries);
    else this.levels = [];
  }
}
