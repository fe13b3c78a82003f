import panels, { type Inspected } from "./panels";

const StubType = { APPLICATION: "APPLICATION", IFRAME: "IFRAME", TOOL: "TOOL" } as const;

type Role = keyof typeof StubType;

let stub: Support | undefined;

/**
 * A page's end of the diagnostics tool. The tool is a window of its own that looks into the page which opened it,
 * directly or from a frame; both must be of one origin.
 */
export default class Support {
  static StubType = StubType;

  /** The page's only stub; the first call says what it is. */
  static getStub(type: Role = StubType.APPLICATION): Support {
    if (!stub) {
      stub = new Support(type);
      if (type === StubType.TOOL) stub.refresh();
    }
    return stub;
  }

  private constructor(private readonly type: Role) {
    // What the app has done meanwhile shows when the user comes back to the tool.
    if (type === StubType.TOOL) window.addEventListener("focus", () => this.refresh());
  }

  getType(): Role {
    return this.type;
  }

  openSupportTool(): void {
    window.open(vek.util.getResourcePath("vek/ui/core/support/support.html"), "vekUiSupport")?.focus();
  }

  /** Fills the tool's containers. */
  refresh(): void {
    const app = findApp();
    for (const [id, { title, describe }] of Object.entries(panels)) {
      const container = document.getElementById(id);
      const panel = document.createElement("details");
      panel.open = container?.querySelector("details")?.open ?? id === "vekUiSupportTechInfo";
      panel.append(Object.assign(document.createElement("summary"), { textContent: title }), describe(app));
      container?.replaceChildren(panel);
    }
  }
}

/** Without an opener that it may look into, the tool describes itself. */
function findApp(): Inspected {
  try {
    const opener: Inspected | null = window.opener;
    const isBridge =
      opener?.vek?.ui.require<typeof Support>("vek/ui/core/support/Support")?.getStub().getType() === "IFRAME";
    const app = (isBridge ? opener?.parent : opener) as Inspected | null;
    return app?.vek ? app : window;
  } catch (error) {
    if ((error as Error).name !== "SecurityError") throw error;
    return window;
  }
}
