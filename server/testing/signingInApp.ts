/*
 * Keeps in memory what an OAuth client must remember between its steps: registration, tokens and
 * code verifier. The SDK calls the methods; instead of opening a browser, the app notes the
 * consent address, so that a test can take that step itself.
 */
import type { OAuthClientProvider } from "@modelcontextprotocol/sdk/client/auth.js";
import type { OAuthClientInformationMixed, OAuthTokens } from "@modelcontextprotocol/sdk/shared/auth.js";

/** What an AI app remembers while the protocol's own client signs it in. */
export class SigningInApp implements OAuthClientProvider {
  readonly clientMetadata;
  client: OAuthClientInformationMixed | undefined;
  kept: OAuthTokens | undefined;
  /** Where the person is asked. */
  consentPage: URL | undefined;
  /**
   * Saved before the redirect and read again when the code is exchanged for tokens.
   */
  #verifier = "";

  constructor(readonly redirectUrl: string) {
    this.clientMetadata = { client_name: "Test app", redirect_uris: [redirectUrl] };
  }

  state = () => "my state";
  clientInformation = () => this.client;
  saveClientInformation = (client: OAuthClientInformationMixed) => {
    this.client = client;
  };
  tokens = () => this.kept;
  saveTokens = (tokens: OAuthTokens) => {
    this.kept = tokens;
  };
  /**
   * Drops the tokens only; the registration stays.
   */
  invalidateCredentials = () => {
    this.kept = undefined;
  };
  redirectToAuthorization = (address: URL) => {
    this.consentPage = address;
  };
  saveCodeVerifier = (verifier: string) => {
    this.#verifier = verifier;
  };
  codeVerifier = () => this.#verifier;
}
