import log from "vek.util.log";
import type SimpleType from "../../SimpleType";
import type { Value, Values } from "../../types";

const PRECISION = { $Precision: "precision" };

/** Each has a class with the same short name. */
const SUPPORTED = /^Edm\.(Boolean|S?Byte|Date|DateTimeOffset|Decimal|Double|Guid|Int\d+|Single|String|TimeOfDay)$/;

/** For each primitive type, the facets and annotations that become constraints. */
const CONSTRAINTS: Record<string, Record<string, string> | undefined> = {
  "Edm.DateTimeOffset": PRECISION,
  "Edm.Decimal": { ...PRECISION, $Scale: "scale" },
  "Edm.String": { $MaxLength: "maxLength", "@com.vek.vocabularies.Common.v1.IsDigitSequence": "isDigitSequence" },
  "Edm.TimeOfDay": PRECISION,
};

/** The type object for a property of the metadata. */
export default function createType(
  described: Values,
  scope: Values,
  dataPath: string,
  annotation: (term: string) => Value,
): SimpleType {
  const property = resolve(described, scope);
  if (property.$isCollection || !SUPPORTED.test(property.$Type)) {
    const what = property.$isCollection ? "collection type" : `type '${property.$Type}'`;
    log.warning(
      `Unsupported ${what}, using vek.ui.model.odata.type.Raw`,
      dataPath,
      "vek.ui.model.odata.v4.ODataMetaModel",
    );
    return instantiate("Raw");
  }
  const constraints = Object.entries(CONSTRAINTS[property.$Type] ?? {})
    .map(([key, name]) => [name, key[0] === "@" ? annotation(key) : property[key]])
    .filter(([, value]) => value !== undefined);
  if (property.$Nullable === false) constraints.push(["nullable", false]);
  return instantiate(
    property.$Type.slice("Edm.".length),
    constraints.length ? Object.fromEntries(constraints) : undefined,
  );
}

/** A type that the service has defined stands for another one. Enumerations and durations travel as texts. */
function resolve(property: Values, scope: Values): Values {
  const type: Values | undefined = scope[property.$Type];
  if (type?.$kind === "TypeDefinition") return resolve({ ...type, ...property, $Type: type.$UnderlyingType }, scope);
  const isText = type?.$kind === "EnumType" || property.$Type === "Edm.Duration";
  const { $isCollection, $Nullable } = property;
  return isText ? { $Type: "Edm.String", $isCollection, $Nullable } : property;
}

/** The classes come with the library's bundle; only those that a service uses are run. */
function instantiate(shortName: string, constraints?: Values): SimpleType {
  const TypeClass: Value = vek.ui.requireSync(`vek/ui/model/odata/type/${shortName}`);
  const type = new TypeClass(undefined, constraints);
  // Bindings see to that themselves, but an entry can come before them.
  return type.setV4?.() ?? type;
}
