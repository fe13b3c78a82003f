// Writing and reading an OData V4 $batch of 100 reads, against joining the addresses, cutting the answer at its
// boundary and parsing the bodies. It should stay within three times that.
const Batch = vek.ui.requireSync("vek/ui/model/odata/v4/lib/_Batch");

const requests = Array.from({ length: 100 }, (_, id) => ({
  method: "GET",
  url: `EMPLOYEES('${id}')`,
  headers: { Accept: "application/json;odata.metadata=minimal;IEEE754Compatible=true", "Accept-Language": "en" },
}));
/**
 * All 100 answers carry this same entity.
 */
const entity = JSON.stringify(Object.fromEntries(Array.from({ length: 20 }, (_, i) => [`Property${i}`, `value ${i}`])));
const part = [
  "--answers\r\nContent-Type: application/http\r\nContent-Transfer-Encoding: binary",
  "HTTP/1.1 200 OK\r\nContent-Type: application/json;charset=utf-8\r\nOData-Version: 4.0",
  `${entity}\r\n`,
].join("\r\n\r\n");
/**
 * The closing boundary has two more hyphens and comes once, after the last part.
 */
const answer = `${part.repeat(requests.length)}--answers--\r\n`;

const sides = {
  framework() {
    Batch.serializeBatchRequest(requests);
    const responses = Batch.deserializeBatchResponse("multipart/mixed; boundary=answers", answer);
    // The batch reader gives the bodies as text. They are parsed here, so that both sides end with
    // 100 objects.
    return responses.map(({ responseText }) => JSON.parse(responseText));
  },
  plain() {
    requests.map(({ url }) => `GET ${url} HTTP/1.1`).join("\r\n--batch\r\n");
    // Drops the empty piece before the first boundary and the "--" left of the closing one.
    const pieces = answer.split("--answers").slice(1, -1);
    return pieces.map((piece) => JSON.parse(piece.slice(piece.indexOf("{"))));
  },
};

function prepare(side) {
  let entities;
  return {
    act() {
      entities = sides[side]();
    },
    finish() {
      // The entities are alike, so this shows that there is a hundredth answer and that it was
      // parsed to its last property, not that the order is right.
      if (entities[99].Property19 !== "value 19") throw new Error("The last entity was not read");
    },
  };
}

export const cases = [{ name: "V4 $batch of 100 reads", prepare, runs: 101 }];
