/*
 * Extends the class description of a block with a view definition for each mode, and lets a block
 * class without a renderer use that of its parent. The views are taken from the class info when
 * the class is set up and can be changed later through setView. The renderer's name is looked up
 * along the parents on first use and then kept.
 */
import type { ClassInfo } from "vek/ui/base/Metadata";
import ElementMetadata from "vek/ui/core/ElementMetadata";
import log from "vek.util.log";

/** The settings of a view. */
export interface ViewDefinition {
  viewName: string;
  type?: string;
  id?: string;
}

/** Adds a view for each mode to the description of a block's class. */
export default class BlockBaseMetadata extends ElementMetadata {
  declare _mViews: Record<string, ViewDefinition>;
  declare _sResolvedRendererName: string | undefined;

  applySettings(classInfo: ClassInfo): void {
    const hasRenderer = Object.hasOwn(classInfo, "renderer");
    // A copy, so that setView leaves the class info untouched. Views of the parent class are not
    // merged in.
    this._mViews = { ...(classInfo.metadata as { views?: Record<string, ViewDefinition> } | undefined)?.views };
    super.applySettings(classInfo);
    // Left empty so that getRendererName turns to the parent class.
    if (!hasRenderer) this._sRendererName = undefined;
  }

  getView(mode: string): ViewDefinition | undefined {
    // The own-property test keeps a mode such as "toString" from finding a member of
    // Object.prototype.
    return Object.hasOwn(this._mViews, mode) ? this._mViews[mode] : undefined;
  }

  getViews(): Record<string, ViewDefinition> {
    return this._mViews;
  }

  setView(mode: string, definition: ViewDefinition): this {
    this._mViews[mode] = definition;
    return this;
  }

  hasViews(): boolean {
    return Object.keys(this._mViews).length > 0;
  }

  /** A class without a renderer of its own has its parent's. */
  getRendererName(): string {
    if (this._sResolvedRendererName) return this._sResolvedRendererName;
    const name = this._sRendererName || (this.getParent() as ElementMetadata).getRendererName();
    if (!name) throw new Error(`BlockBaseMetadata :: no renderer found for ${this.getName()}`);
    log.debug(`BlockBaseMetadata :: ${this.getName()} is renderer with ${name}`);
    this._sResolvedRendererName = name;
    return name;
  }

  getRenderer(): ReturnType<ElementMetadata["getRenderer"]> {
    // The resolved name has to be in place before the base method runs.
    this._sRendererName = this.getRendererName();
    return super.getRenderer();
  }
}

vek.util.setObject("vek.uxap.BlockBaseMetadata", BlockBaseMetadata);
