/*
 * Reads and writes changes directly in the local storage and holds no copy of them. The writing
 * methods end by calling the attached callbacks, which get no argument and have to read anew what
 * they need.
 */
import type { ChangeDefinition } from "../Change";

const PREFIX = "vek.ui.rta.change";

const callbacks: (() => void)[] = [];
/**
 * The keys are collected into an array first, so entries can be removed while it is walked
 * through.
 */
const keys = () => Object.keys(localStorage).filter((key) => key.includes(PREFIX));
/**
 * A missing entry is read as the text "null" and so gives null.
 */
const read = (key: string): ChangeDefinition => JSON.parse(localStorage.getItem(key) ?? "null");

function tell(): void {
  // Walks through a copy, so a callback that detaches itself doesn't make the next one be skipped.
  for (const callback of [...callbacks]) callback();
}

/** Keeps each change as one entry of the local storage. Reading an entry that is no JSON throws. */
const LocalStore = {
  createChangeKey: (id?: string): string | undefined => (id ? `${PREFIX}.${id}` : undefined),

  forEachLayrepChangeInLocalStorage(visit: (key: string) => void): void {
    for (const key of keys()) visit(key);
  },

  getChange: (id?: string): ChangeDefinition | null | undefined => (id ? read(`${PREFIX}.${id}`) : undefined),

  getChanges: (): ChangeDefinition[] => keys().map(read),

  getNumChanges: (): number => keys().length,

  attachModifyCallback(callback: () => void): void {
    callbacks.push(callback);
  },

  detachModifyCallback(callback: () => void): void {
    if (callbacks.includes(callback)) callbacks.splice(callbacks.indexOf(callback), 1);
  },

  saveChange(id?: string, change?: object): void {
    if (id && change) localStorage.setItem(`${PREFIX}.${id}`, JSON.stringify(change));
    // Reached also without an id or a change, but not when the storage refuses the entry and
    // throws.
    tell();
  },

  deleteChange(id?: string): void {
    if (id) localStorage.removeItem(`${PREFIX}.${id}`);
    tell();
  },

  deleteChanges(): void {
    for (const key of keys()) localStorage.removeItem(key);
    tell();
  },
};

export default LocalStore;
