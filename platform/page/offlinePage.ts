/** An installed app has its code on the phone. */
export function keepPageForOffline(): void {}
