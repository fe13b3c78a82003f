import libraries from "../libraries/libraries";

/** The dotted name of the class that an element of a view stands for. */
export default function classNameOf({ namespaceURI, localName }: Element): string {
  const library = Object.values(libraries.mLibraries).findLast(
    ({ name, namespace }) => namespace === namespaceURI || name === namespaceURI,
  );
  return library ? `${library.name}.${library.tagNames?.[localName] ?? localName}` : `${namespaceURI}.${localName}`;
}
