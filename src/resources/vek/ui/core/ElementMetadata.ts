import callable from "vek/ui/base/callable";
import ManagedObjectMetadata from "vek/ui/base/ManagedObjectMetadata";
import type { ClassInfo } from "vek/ui/base/Metadata";
import Renderer, { type ControlRenderer } from "./Renderer";

/** Adds the renderer and the design-time data to the description of a class. */
class ElementMetadata extends ManagedObjectMetadata {
  declare _sVisibility: string;
  declare _sRendererName: string | undefined;
  declare _oRenderer: ControlRenderer | undefined;
  declare _bHasDesignTime: boolean;
  declare _oDesignTime: object | undefined;
  /** Installed by the Core, which lists the classes of each library. */
  declare register?: (metadata: ElementMetadata) => void;

  applySettings(classInfo: ClassInfo): void {
    const { visibility = "public", designTime } = classInfo.metadata ?? {};
    const renderer = Object.hasOwn(classInfo, "renderer") ? classInfo.renderer || "" : undefined;
    delete classInfo.renderer;
    this._sVisibility = visibility;
    super.applySettings(classInfo);
    this._bHasDesignTime = Boolean(designTime);
    this._oDesignTime = typeof designTime === "boolean" ? undefined : designTime;
    this._sRendererName = typeof renderer === "string" ? renderer || undefined : `${this.getName()}Renderer`;
    if (renderer && typeof renderer !== "string") {
      this._publishRenderer(typeof renderer === "function" ? { render: renderer } : renderer);
    }
  }

  afterApplySettings(): void {
    super.afterApplySettings();
    this.register?.(this);
  }

  _publishRenderer(members: object): void {
    const parent = this.getParent();
    const base = (parent instanceof ElementMetadata && parent.getRenderer()) || Renderer;
    vek.util.setObject(this._sRendererName as string, Object.assign(Object.create(base), members));
  }

  getElementName(): string {
    return this.getName();
  }

  getRendererName(): string | undefined {
    return this._sRendererName;
  }

  /** Loads the renderer's module if need be. */
  getRenderer(): ControlRenderer | undefined {
    const name = this._sRendererName;
    if (!name || this._oRenderer) return this._oRenderer;
    try {
      this._oRenderer = (vek.util.getObject(name) ?? loadPublished(name, name.replaceAll(".", "/"))) as ControlRenderer;
    } catch (error) {
      if (error instanceof Error && "loadError" in error)
        error.message += `. ${this.getName()} names no renderer of its own; with "renderer: {}" it takes its parent's`;
      throw error;
    }
    return this._oRenderer;
  }

  isHidden(): boolean {
    return this._sVisibility === "hidden";
  }

  getDesignTime(): object | undefined {
    if (this._bHasDesignTime)
      this._oDesignTime ??= loadPublished(`${this.getName()}.designtime`, this._designTimeModule());
    return this._oDesignTime;
  }

  loadDesignTime(): Promise<object | undefined> {
    if (this._oDesignTime || !this._bHasDesignTime) return Promise.resolve(this._oDesignTime);
    return new Promise((resolve, reject) => {
      const keep = (designTime: unknown) => {
        this._oDesignTime = designTime as object;
        resolve(this._oDesignTime);
      };
      vek.ui.require([this._designTimeModule()], keep, reject);
    });
  }

  _designTimeModule(): string {
    return `${this.getName().replaceAll(".", "/")}.designtime`;
  }
}

/** A module may publish its value under its dotted name, or only export it. */
function loadPublished(name: string, module: string): object | undefined {
  const exported = vek.ui.requireSync(module);
  return (vek.util.getObject(name) ?? exported) as object | undefined;
}

const Callable = callable(ElementMetadata);
type Callable = ElementMetadata;

export default Callable;
