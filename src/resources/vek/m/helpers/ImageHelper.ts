import type Control from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import type Icon from "vek/ui/core/Icon";
import IconPool from "vek/ui/core/IconPool";
import type Image from "../Image";

/** What shows an address: a glyph or an image. */
export type Picture = Icon | Image;

export default {
  /**
   * Gives the current control with the new properties, or a new one if there is none or its source is another.
   * The caller keeps the control, and destroys it in its `exit`.
   */
  getImageControl(
    id: string,
    current: Picture | null | undefined,
    parent: Element,
    properties: { src?: string | null; [name: string]: unknown },
    addedClasses: readonly string[] = [],
    removedClasses: readonly string[] = [],
  ): Picture {
    let picture = current;
    if (picture && picture.getSrc() === properties.src) {
      update(picture, properties);
    } else {
      picture?.destroy(true);
      // Loaded here, since the image needs the library.
      const ImageClass = vek.ui.requireSync("vek/m/Image") as typeof Image;
      picture = IconPool.createControlByURI({ id, src: properties.src }, ImageClass);
      update(picture, properties);
      picture.setParent(parent, null, true);
    }
    (picture as Control).removeStyleClass(removedClasses.join(" ")).addStyleClass(addedClasses.join(" "));
    return picture;
  },
};

function update(picture: Picture, properties: Record<string, unknown>): void {
  const setters = picture as unknown as Record<string, ((value: unknown) => void) | undefined>;
  for (const [name, value] of Object.entries(properties)) {
    if (value !== undefined) setters[`set${name[0].toUpperCase()}${name.slice(1)}`]?.(value);
  }
}
