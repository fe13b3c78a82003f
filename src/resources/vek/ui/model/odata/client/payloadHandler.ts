import SchemaIndex from "../metadata/SchemaIndex";
import atomFormat from "./atomFormat";
import headerOf from "./headerOf";
import jsonFormat from "./jsonFormat";
import type { PayloadHandler } from "./records";

/** Chooses the format of a single request's or answer's body by its content type. */
const payloadHandler: PayloadHandler = {
  write({ headers, data, body }, metadata) {
    if (data === undefined) return { headers, body };
    const type = headerOf("Content-Type", headers);
    if (type && typeof data === "string" && !type.includes("json")) return { headers, body: data };
    return {
      headers: type ? headers : { ...headers, "Content-Type": "application/json" },
      body: (type?.includes("xml") ? atomFormat : jsonFormat).write(data, SchemaIndex.of(metadata)),
    };
  },

  read({ statusCode, headers, body = "" }, metadata) {
    if (Number(statusCode) === 204) return undefined;
    const type = headerOf("Content-Type", headers)?.toLowerCase() ?? "";
    if (type.startsWith("text/plain")) return body;
    const format = type.includes("json") ? jsonFormat : type.includes("xml") ? atomFormat : undefined;
    return body.trim() ? format?.read(body, SchemaIndex.of(metadata)) : undefined;
  },
};

export default payloadHandler;
