// Writing and reading an OData V2 $batch of 100 reads, against joining the addresses, cutting the answer at its
// boundary and parsing the bodies; it should stay within three times that. And an answer of 10,000 entities of which
// 100 are shown, against parsing it, keeping the entities by key and writing 100 plain rows.
const [OData, ODataModel, List, StandardListItem] = [
  "vek/ui/model/odata/client/OData",
  "vek/ui/model/odata/v2/ODataModel",
  "vek/m/List",
  "vek/m/StandardListItem",
].map((name) => vek.ui.requireSync(name));

const NAMES = Array.from({ length: 20 }, (_, i) => `Property${i}`);
const METADATA = `<Edmx><DataServices><Schema Namespace="bench">
  <EntityType Name="Item">${NAMES.map((name) => `<Property Name="${name}" Type="Edm.String"/>`).join("")}</EntityType>
  <EntityContainer Name="All"><EntitySet Name="Items" EntityType="bench.Item"/></EntityContainer>
</Schema></DataServices></Edmx>`;

/**
 * The texts carry the id, so that a check can tell one entity from another: the last property of
 * entity 99 is "value 19 of 99".
 */
const entity = (id) => ({
  __metadata: { uri: `/bench/Items(${id})`, type: "bench.Item" },
  ...Object.fromEntries(NAMES.map((name, i) => [name, `value ${i} of ${id}`])),
});
const collection = JSON.stringify({ d: { results: Array.from({ length: 10_000 }, (_, id) => entity(id)) } });

const reads = Array.from({ length: 100 }, (_, id) => ({
  method: "GET",
  requestUri: `Items(${id})`,
  headers: { Accept: "application/json", "Accept-Language": "en" },
}));
/**
 * The join puts an empty line between the headers of the part and the HTTP answer inside it. The
 * multipart format needs these and the CRLF line ends.
 */
const head = [
  "--answers\r\nContent-Type: application/http\r\nContent-Transfer-Encoding: binary",
  "HTTP/1.1 200 OK\r\nContent-Type: application/json;charset=utf-8\r\nDataServiceVersion: 2.0",
].join("\r\n\r\n");
const parts = reads.map((_, id) => `${head}\r\n\r\n${JSON.stringify({ d: entity(id) })}\r\n`);
const batch = {
  headers: { "Content-Type": "multipart/mixed; boundary=answers" },
  body: `${parts.join("")}--answers--\r\n`,
};

/** Stands for the network: the metadata comes at once, and the data when the measurement says. */
let onRequest;
// Must be in place before the first model is made, as the model asks for its metadata through it.
// Other requests are not answered here; onRequest gets the function that answers them.
OData.defaultHttpClient = {
  request({ requestUri }, success) {
    const answer = (body) => success({ statusCode: 200, headers: { "Content-Type": "application/json" }, body });
    if (requestUri.endsWith("$metadata")) answer(METADATA);
    else onRequest(answer);
    // Callers get a handle with an abort that does nothing.
    return { abort() {} };
  },
};

async function createModel() {
  const model = new ODataModel("/bench/", {
    useBatch: false,
    defaultOperationMode: "Client",
    defaultCountMode: "None",
  });
  // The metadata must be there before the batch handler or a list is given this model.
  await model.oMetadata.loaded();
  return model;
}

async function prepareBatch(side) {
  const metadata = (await createModel()).getServiceMetadata();
  let entities;
  const sides = {
    framework() {
      // The written text is dropped, as is the joined one on the plain side: the work alone
      // counts.
      OData.batchHandler.write({ headers: {}, data: { __batchRequests: reads } }, metadata);
      entities = OData.batchHandler.read(batch, metadata).__batchResponses.map(({ data }) => data);
    },
    plain() {
      reads.map(({ requestUri }) => `GET ${requestUri} HTTP/1.1`).join("\r\n--batch\r\n");
      // The body begins with the boundary, so the first piece is empty, and the last is the rest
      // of the closing one. Without both, 100 pieces remain.
      const pieces = batch.body.split("--answers").slice(1, -1);
      // The headers contain no brace, so the first one begins the JSON.
      entities = pieces.map((piece) => JSON.parse(piece.slice(piece.indexOf("{"))).d);
    },
  };
  return {
    act: sides[side],
    finish() {
      if (entities[99].Property19 !== "value 19 of 99") throw new Error("The last entity was not read");
    },
  };
}

async function prepareImport(side, host) {
  const check = () => {
    if (!host.textContent.includes("value 0 of 99")) throw new Error("The last row is not shown");
  };
  if (side === "plain") return { act: () => showPlainly(host), finish: check };

  const core = vek.ui.getCore();
  const model = await createModel();
  // onRequest has to be set before the list is created, because its binding sends the request. The
  // promise then gives the function that delivers the data.
  const asked = new Promise((resolve) => {
    onRequest = resolve;
  });
  const template = new StandardListItem({ title: "{Property0}" });
  new List({ items: { path: "/Items", template, templateShareable: false }, models: model }).placeAt(host);
  const answer = await asked;
  // Draws the list while it is still empty, so that act measures the import and the rows alone.
  core.applyChanges();
  return {
    act() {
      // Hands over the data within this call, so the changes applied next already include them.
      answer(collection);
      core.applyChanges();
    },
    finish() {
      check();
      core.getUIArea(host).destroy();
      // The model was made for this run and is destroyed apart from the controls.
      model.destroy();
    },
  };
}

function showPlainly(host) {
  const { results } = JSON.parse(collection).d;
  // All 10,000 entities are kept by their address, although 100 are shown, to match what the case
  // asks of the framework.
  const store = new Map(results.map((each) => [each.__metadata.uri, each]));
  const rows = [...store.values()].slice(0, 100).map(({ Property0 }) => `<li>${Property0}</li>`);
  host.innerHTML = `<ul>${rows.join("")}</ul>`;
}

export const cases = [
  { name: "V2 $batch of 100 reads", prepare: prepareBatch, runs: 101 },
  { name: "V2 import 10,000, show 100", prepare: prepareImport, runs: 15 },
];
