/*
 * Defines a SemanticToggleButton, so it has a pressed state, unlike the plain actions; DetailPage
 * shows it between addAction and flagAction.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticToggleButton from "./SemanticToggleButton";

interface FavoriteAction extends Declared<typeof FavoriteAction> {}

/** Marks the object as a favourite. */
const FavoriteAction = defineClass("vek.m.semantic.FavoriteAction").extends(
  SemanticToggleButton,
  { library: "vek.m" },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.FavoriteAction": FavoriteAction;
  }
}

export default FavoriteAction;
