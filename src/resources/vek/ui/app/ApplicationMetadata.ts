import type { ClassInfo } from "vek/ui/base/Metadata";
import ComponentMetadata from "vek/ui/core/ComponentMetadata";
import type { Descriptor } from "vek/ui/core/Manifest";
import log from "vek.util.log";
import sjax from "vek.util.sjax";

/** @deprecated Knows an application's root component. Its metadata may be the name of a JSON file beside the class. */
export default class ApplicationMetadata extends ComponentMetadata {
  declare _sRootComponent: string | null;

  // biome-ignore lint/suspicious/noExplicitAny: the declaration comes from an app.
  applySettings(classInfo: ClassInfo<any>): void {
    super.applySettings(classInfo);
    const declared = classInfo.metadata;
    const file = declared._src;
    if (file) {
      log.warning(
        `The metadata of the application ${this.getName()} is loaded from file ${file}. This is a design time feature and not for productive usage!`,
      );
      const result = sjax.syncGetJSON(vek.util.getModulePath(this.getComponentName(), "/") + file);
      if (result.success) Object.assign(declared, result.data);
      else log.error(`Failed to load application metadata from "${file}"! Reason: ${result.error}`);
    }
    this._sRootComponent = declared.rootComponent || null;
  }

  /** An application's file may have any name. */
  _loadMetadata(source: string): Descriptor | undefined {
    return source === "json" || source === "component.json" ? super._loadMetadata(source) : undefined;
  }

  getRootComponent(): string | null {
    return this._sRootComponent;
  }
}
