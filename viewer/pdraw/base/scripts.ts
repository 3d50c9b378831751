// Where the tool's scripts lie: beside the engine's own, in the same version.

let engineUrl = '';

/** The engine's script tells its own address as it loads. */
export function setEngineUrl(url: string): void {
  engineUrl = url;
}

/** The address of a sibling script, with the engine's version query; empty when the engine goes by another name. */
export function partUrl(file: string): string {
  const [, folder, extension, query = ''] =
    engineUrl.match(/^([^?#]*\/)paneldraw(\.[jt]s)(\?[^#]*)?(?:#|$)/) ?? [];
  return folder ? `${folder}${file}${extension}${query}` : '';
}

/** The logo for a host that names none: in the picture folder beside the scripts' folder. */
export function defaultLogoUrl(): string {
  const [, base] = engineUrl.match(/^([^?#]*\/)js\/paneldraw\.js(?:[?#]|$)/) ?? [];
  return base ? `${base}img/varo-logo-drawing.jpg` : '';
}
