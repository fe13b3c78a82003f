const DATA = "http://schemas.microsoft.com/ado/2007/08/dataservices";

/** The XML namespaces that the protocol prescribes. */
export default {
  ATOM: "http://www.w3.org/2005/Atom",
  DATA,
  METADATA: `${DATA}/metadata`,
  SCHEME: `${DATA}/scheme`,
  RELATED: `${DATA}/related/`,
  XMLNS: "http://www.w3.org/2000/xmlns/",
};
