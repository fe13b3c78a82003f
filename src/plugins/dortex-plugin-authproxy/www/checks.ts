// The checks of a request's arguments. Each answers with the first fault that it finds, or with nothing.
import type { RequestError } from "../../../container/calls";
import { type CertificateSource, ERROR_CODES, MESSAGE_PREFIXES } from "./records";

const { ERR_INVALID_PARAMETER_VALUE, ERR_MISSING_PARAMETER } = ERROR_CODES;
const { MSG_INVALID_PARAMETER_VALUE, MSG_MISSING_PARAMETER } = MESSAGE_PREFIXES;

export const NO_ERROR_CALLBACK = "AuthProxy Error: errorCB is not a function";
const METHODS: unknown[] = ["GET", "POST", "HEAD", "PUT", "DELETE", "PATCH"];

type Fault = RequestError | undefined;

/** Throws when there is no error callback to which a fault could be reported. */
export function checkRequest(method: unknown, url: unknown, success: unknown, error: unknown): Fault {
  if (typeof error !== "function") {
    console.log(NO_ERROR_CALLBACK);
    throw new TypeError(NO_ERROR_CALLBACK);
  }
  if (!method) return required("method");
  if (!METHODS.includes(method)) return logged(MSG_INVALID_PARAMETER_VALUE + method, invalid("method"));
  if (!url) return required("url");
  if (!success) return required("successCB");
  if (typeof success !== "function")
    return logged("AuthProxy Error: successCB is not a function", invalid("successCB"));
}

/** An empty value, 0 and false count as left out. */
export function checkOptional(name: string, value: unknown, type: "string" | "number"): Fault {
  return value && typeof value !== type ? invalid(name) : undefined;
}

/** Checks the record's shape; whether there is such a certificate shows when a request is sent. */
export function checkCertificateSource(source: CertificateSource): Fault {
  try {
    return checkFields(source);
  } catch {
    return invalid("certSource");
  }
}

function checkFields(source: CertificateSource): Fault {
  switch (typeof source === "object" && source.Source) {
    case "FILE":
      return checkField(source, "Path", "keystore path") ?? checkField(source, "CertificateKey", "certificate key");
    case "LOGON":
      return checkField(source, "AppID", "AppID");
    case "SYSTEM":
      return undefined;
    default:
      return invalid("certSource");
  }
}

function checkField(source: CertificateSource, field: string, name: string): Fault {
  const value = Reflect.get(source, field);
  if (value) return checkOptional(name, value, "string");
  return { errorCode: ERR_INVALID_PARAMETER_VALUE, description: MSG_MISSING_PARAMETER + name };
}

function required(name: string): RequestError {
  const fault = { errorCode: ERR_MISSING_PARAMETER, description: MSG_MISSING_PARAMETER + name };
  return logged(`AuthProxy Error: ${name} is required`, fault);
}

function invalid(name: string): RequestError {
  return { errorCode: ERR_INVALID_PARAMETER_VALUE, description: MSG_INVALID_PARAMETER_VALUE + name };
}

function logged(line: string, fault: RequestError): RequestError {
  console.log(line);
  return fault;
}
