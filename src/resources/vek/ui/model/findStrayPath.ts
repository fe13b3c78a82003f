import type Binding from "./Binding";

/** Tells of an absolute path that was meant for the record: only that has what the path names, and the model doesn't. */
export default function findStrayPath(binding: Binding): string | undefined {
  const { oContext: context, oModel: model, sPath: path } = binding;
  const name = path.split("/")[1];
  if (!context || !name || binding.isRelative() || !binding._findsNothing()) return undefined;
  // What the model declares may get its value later.
  const isKnown = model.getProperty(`/${name}`) !== undefined || name in Object(model.getProperty("/"));
  if (isKnown || model.getProperty(name, context) === undefined) return undefined;
  return `The record has a "${name}", and the model no "/${name}"`;
}
