// Pictures that a browser's image element can't show by itself. It sends no request headers, so what needs some is fetched
// and shown from memory. It knows no tint, so the picture's shape is painted in its colour.

export type PictureSource = { uri?: string; headers?: Record<string, string>; width?: number; height?: number }

type Kept = { address: Promise<string>; users: number }

/** How many unused pictures stay in memory: a screen that one comes back to shows its art at once. */
const KEPT_UNUSED = 200

const kept = new Map<string, Kept>()

/** The address to show, and a call for when it is not shown any more. */
export function borrowPicture(source: PictureSource & { uri: string }): { address: Promise<string>; release(): void } {
  const key = JSON.stringify([source.uri, source.headers])
  const found = kept.get(key) ?? { address: fetchPicture(source), users: 0 }
  found.users++
  // Put last again: the oldest unused ones go first.
  kept.delete(key)
  kept.set(key, found)
  // A failure is not worth keeping; the next tile that wants the picture asks again.
  found.address.catch(() => kept.get(key) === found && kept.delete(key))
  return {
    address: found.address,
    release() {
      found.users--
      dropOldest()
    },
  }
}

async function fetchPicture({ uri, headers }: PictureSource & { uri: string }): Promise<string> {
  const answer = await fetch(uri, { headers })
  if (!answer.ok) throw new Error(`The picture's server answered ${answer.status}.`)
  return URL.createObjectURL(await answer.blob())
}

function dropOldest() {
  const unused = [...kept].filter(([, picture]) => picture.users === 0)
  for (const [key, picture] of unused.slice(0, Math.max(0, unused.length - KEPT_UNUSED))) {
    kept.delete(key)
    picture.address.then(URL.revokeObjectURL, () => {})
  }
}

export function prefetchPicture(uri: string): Promise<boolean> {
  return measurePicture(uri).then(() => true)
}

export function measurePicture(uri: string): Promise<{ width: number; height: number }> {
  return new Promise((resolve, reject) => {
    const image = new window.Image()
    image.onload = () => resolve({ width: image.naturalWidth, height: image.naturalHeight })
    image.onerror = () => reject(new Error('The picture could not be loaded.'))
    image.src = uri
  })
}

const painted = new Map<string, string>()
const paintedKey = (address: string, color: string) => `${color} ${address}`

/** The picture's shape in one colour, once it was painted. */
export function paintedPicture(address: string, color: string): string | undefined {
  return painted.get(paintedKey(address, color))
}

/** A filter would be worked out anew with every frame in which something moves near it. */
export function paintPicture(image: HTMLImageElement, address: string, color: string): void {
  const key = paintedKey(address, color)
  const { naturalWidth: width, naturalHeight: height } = image
  if (painted.has(key) || width === 0 || height === 0) return
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const brush = canvas.getContext('2d')
  if (!brush) return
  brush.drawImage(image, 0, 0)
  brush.globalCompositeOperation = 'source-in'
  brush.fillStyle = color
  brush.fillRect(0, 0, width, height)
  try {
    painted.set(key, canvas.toDataURL())
  } catch {
    // Another server's picture can't be read. It keeps the filter.
  }
}

/** Paints the picture's shape until that is done for good. One stands in the page for each colour in use. */
export function tintFilter(color: string): string {
  const id = `tint-${color.replace(/[^a-z0-9]/gi, '_')}`
  if (!document.getElementById(id)) {
    const holder = document.createElement('div')
    holder.innerHTML = `<svg width="0" height="0" style="position:absolute"><filter id="${id}" color-interpolation-filters="sRGB"><feFlood/><feComposite in2="SourceAlpha" operator="in"/></filter></svg>`
    holder.querySelector('feFlood')?.setAttribute('flood-color', color)
    document.body.append(holder)
  }
  return `url(#${id})`
}
