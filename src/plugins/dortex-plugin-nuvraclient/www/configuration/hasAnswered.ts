import type { RequestError } from "../../../../container/calls";

/** A server that fails over a certificate is there. */
export default function hasAnswered({ errorCode }: RequestError): boolean {
  const { ERR_CLIENT_CERTIFICATE_VALIDATION, ERR_SERVER_CERTIFICATE_VALIDATION } = vek.AuthProxy;
  return [ERR_CLIENT_CERTIFICATE_VALIDATION, ERR_SERVER_CERTIFICATE_VALIDATION].some((code) => code === errorCode);
}
