// Enters the layout profiles in the registry.

export function registerProfiles(): void {}
