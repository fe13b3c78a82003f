/** What the metadata say of the records' value. */
export interface Described {
  /** As OData names it. */
  type?: string;
  /** More attributes. */
  facets?: string;
  /** Its values are those of a list. */
  isListed?: boolean;
}

const OASIS = "http://docs.oasis-open.org/odata/ns";
const MICROSOFT = "http://schemas.microsoft.com/ado";

/** @param version Of OData, whose namespaces differ. */
export function describeRecords(version: 2 | 4, { type = "String", facets = "" }: Described): string {
  // The version settles four things together: both namespaces, the type of the key and the name of
  // the record set. For 4, the keys are strings in EMPLOYEES; for 2, they are Int32 in Records. A
  // source has to ask for the set and write its keys accordingly.
  const [edmx, edm, keyType, set] =
    version === 4
      ? [`${OASIS}/edmx`, `${OASIS}/edm`, "String", "EMPLOYEES"]
      : [`${MICROSOFT}/2007/06/edmx`, `${MICROSOFT}/2008/09/edm`, "Int32", "Records"];
  // The edmx attribute has a version of its own, which is 1.0 for OData 2. Only the keys exclude
  // null, so Value can be null unless the facets say otherwise. The facets go into the tag as they
  // are, and so must be well-formed attributes.
  return `<edmx:Edmx Version="${version === 4 ? "4.0" : "1.0"}" xmlns:edmx="${edmx}" xmlns:vek="urn:vek:data">
    <edmx:DataServices><Schema Namespace="walk" xmlns="${edm}">
      <EntityType Name="Record">
        <Key><PropertyRef Name="ID"/></Key>
        <Property Name="ID" Type="Edm.${keyType}" Nullable="false"/>
        <Property Name="Value" Type="Edm.${type}" ${facets}/>
        <Property Name="Note" Type="Edm.String"/>
        <Property Name="Unit" Type="Edm.String"/>
      </EntityType>
      <EntityType Name="Choice">
        <Key><PropertyRef Name="Key"/></Key>
        <Property Name="Key" Type="Edm.String" Nullable="false"/>
        <Property Name="Text" Type="Edm.String"/>
      </EntityType>
      <EntityContainer Name="All">
        <EntitySet Name="${set}" EntityType="walk.Record"/>
        <EntitySet Name="Choices" EntityType="walk.Choice"/>
      </EntityContainer>
    </Schema></edmx:DataServices>
  </edmx:Edmx>`;
}

/** The list that a value comes from. */
export function describeChoices(): string {
  const common = "com.vek.vocabularies.Common.v1";
  // This is written as version 4 whatever the records' service speaks. The target
  // walk.Record/Value, the set Choices and its properties Key and Text have to match the names in
  // describeRecords. The InOut parameter ties Key to Value, while Text is only shown.
  return `<edmx:Edmx Version="4.0" xmlns:edmx="${OASIS}/edmx"><edmx:DataServices>
    <Schema Namespace="walk.annotations" xmlns="${OASIS}/edm">
      <Annotations Target="walk.Record/Value">
        <Annotation Term="${common}.ValueList"><Record>
          <PropertyValue Property="CollectionPath" String="Choices"/>
          <PropertyValue Property="Parameters"><Collection>
            <Record Type="${common}.ValueListParameterInOut">
              <PropertyValue Property="LocalDataProperty" PropertyPath="Value"/>
              <PropertyValue Property="ValueListProperty" String="Key"/>
            </Record>
            <Record Type="${common}.ValueListParameterDisplayOnly">
              <PropertyValue Property="ValueListProperty" String="Text"/>
            </Record>
          </Collection></PropertyValue>
        </Record></Annotation>
      </Annotations>
    </Schema>
  </edmx:DataServices></edmx:Edmx>`;
}
