/** Takes the place of a web storage that the browser refuses. Its values, like the real one's, are its properties. */
class PageStorage implements Storage {
  [name: string]: unknown;

  get length(): number {
    return Object.keys(this).length;
  }

  key(index: number): string | null {
    return Object.keys(this)[index] ?? null;
  }

  getItem(name: string): string | null {
    return Object.hasOwn(this, name) ? String(this[name]) : null;
  }

  setItem(name: string, value: string): void {
    // An assignment would fail for the names of these methods.
    const attributes = { configurable: true, enumerable: true, writable: true };
    Object.defineProperty(this, name, { value: String(value), ...attributes });
  }

  removeItem(name: string): void {
    delete this[name];
  }

  clear(): void {
    for (const name of Object.keys(this)) delete this[name];
  }
}

/** The very access to a refused storage throws, and would end whatever only wanted to remember a detail. */
export default function replaceRefusedStorages(): void {
  for (const name of ["localStorage", "sessionStorage"] as const) {
    if (!isAllowed(name)) Object.defineProperty(globalThis, name, { value: new PageStorage(), configurable: true });
  }
}

function isAllowed(name: "localStorage" | "sessionStorage"): boolean {
  try {
    return Boolean(globalThis[name]);
  } catch {
    return false;
  }
}
