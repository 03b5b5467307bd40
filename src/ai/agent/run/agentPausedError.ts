/** A run that stopped by itself before it became expensive. The person can let it go on. */
export class AgentPausedError extends Error {}
