// The same company as other services describe it.

const KEY = /<Key><PropertyRef Name="ID"\/><\/Key>\s*<Property Name="ID" [^>]*>/;
/**
 * Built from the source of KEY, so both patterns find the same text: the key and the ID property
 * right after it. The group keeps the opening tag without its closing bracket, so that a
 * replacement can add an attribute: <EntityType Name="Team"> with its key and ID becomes
 * <EntityType Name="Team" BaseType="self.Record">, and both are then inherited. The abstract
 * Record has to be put in after this replacement, or it would match as well and lose its own key.
 */
const OWN_KEYS = new RegExp(`(<EntityType Name="\\w+")>\\s*${KEY.source}`, "g");

/** By what is special about them: how they make the sample's metadata their own. */
export const descriptions = {
  "inherited keys": (xml) =>
    xml.replace(OWN_KEYS, '$1 BaseType="self.Record">').replace(
      "<EntityType",
      `<EntityType Name="Record" Abstract="true">${KEY.exec(xml)?.[0]}</EntityType>
         <EntityType`,
    ),

  "no sets for what entities lead to": (xml) => xml.replace(/<NavigationPropertyBinding [^>]*>/g, ""),

  "members that go with their team": (xml) =>
    xml
      .replace(
        '<NavigationProperty Name="Team" Type="self.Team"/>',
        `<Property Name="TeamID" Type="Edm.String"/>
         <NavigationProperty Name="Team" Type="self.Team">
           <ReferentialConstraint Property="TeamID" ReferencedProperty="ID"/>
         </NavigationProperty>`,
      )
      .replace(/(Name="Members" [^>]*)\/>/, '$1><OnDelete Action="Cascade"/></NavigationProperty>'),

  "employees' keys of two parts": (xml) =>
    xml.replace(
      /(Name="Employee">\s*<Key>.*?)<\/Key>/,
      '$1<PropertyRef Name="TeamID"/></Key><Property Name="TeamID" Type="Edm.String"/>',
    ),

  "types of its own": (xml) =>
    xml
      .replace(/(<Property Name="City" Type=)"Edm.String"/, '$1"self.Place"')
      .replace(/(<Property Name="Name" Type=)"Edm.String"/g, '$1"self.Nickname"')
      .replace(
        "<EntityType",
        `<EnumType Name="Nickname"><Member Name="Ada"/><Member Name="Ben"/></EnumType>
         <TypeDefinition Name="Place" UnderlyingType="Edm.String" MaxLength="12"/>
         <EntityType`,
      ),

  // Both patterns are plain strings, so each replaces its first occurrence alone, and a text
  // without them passes unchanged. The quotes keep String="Name" from matching a longer label.
  // V4Service runs this on $metadata but not on the annotations document, whose labels stay as
  // they are.
  labels: (xml) =>
    xml.replace("com.example.Common", "com.vek.vocabularies.Common.v1").replace('String="Name"', 'String="Full name"'),

  "ages that it works out": (xml) =>
    xml.replace(/(<Property Name="Age" [^>]*)\/>/, '$1><Annotation Term="Org.OData.Core.V1.Computed"/></Property>'),

  "teams' names that it works out": (xml) =>
    xml.replace(
      /(<EntityType Name="Team">[\s\S]*?<Property Name="Name" [^>]*)\/>/,
      '$1><Annotation Term="Org.OData.Core.V1.Computed"/></Property>',
    ),

  "days of birth": (xml) => xml.replace('<Property Name="Age"', '<Property Name="Born" Type="Edm.Date"/>$&'),

  "moments of birth": (xml) =>
    xml.replace('<Property Name="Age"', '<Property Name="Born" Type="Edm.DateTimeOffset"/>$&'),

  "long numbers as keys": (xml) => xml.replace(/(<Property Name="ID" Type=)"Edm.String"/g, '$1"Edm.Int64"'),
};
