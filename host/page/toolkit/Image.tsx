/*
 * Draws a picture as an `img` that fills a clipping box, whether it needs request headers, a tint
 * or neither. The source is reduced to one picture, and `useAddress` turns that into something the
 * element can load; until there is an address, only the box stands. A tint starts as an SVG filter
 * over the picture as it came. Its first load paints a coloured copy, which then replaces the
 * picture in the same element, and once that copy has loaded the filter goes.
 */
import { type CSSProperties, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { StyleSheet } from 'react-native-web'
import {
  borrowPicture,
  measurePicture,
  type PictureSource,
  paintedPicture,
  paintPicture,
  prefetchPicture,
  tintFilter,
} from './pictures'
import type { TVProps } from './types'
import { View } from './View'

type ResizeMode = 'cover' | 'contain' | 'stretch' | 'center' | 'repeat' | 'none'

type ImageProps = TVProps & {
  source?: string | PictureSource | PictureSource[] | null
  src?: string
  resizeMode?: ResizeMode
  tintColor?: string
  blurRadius?: number
  onLoadStart?: () => void
  onLoad?: (event: { nativeEvent: { source: { uri: string; width: number; height: number } } }) => void
  onError?: (event: { nativeEvent: { error: string } }) => void
  onLoadEnd?: () => void
}

/**
 * `scale-down` shrinks a picture that is too big but never enlarges one: 100 by 50 stays 100 by 50
 * in a box of 200 by 200.
 */
const FIT: Record<ResizeMode, CSSProperties['objectFit']> = {
  cover: 'cover',
  contain: 'contain',
  stretch: 'fill',
  center: 'scale-down',
  repeat: 'none',
  none: 'none',
}

export function Image(props: ImageProps) {
  const { source, src, resizeMode, tintColor, blurRadius, onLoadStart, onLoad, onError, onLoadEnd, ...view } = props
  const { style, ...own } = view
  const picture = pictureOf(src ?? source)
  // Serves both ways to fail, a fetch with headers and the element's own error, so `onLoadEnd`
  // follows either.
  const failed = (error: string) => {
    onError?.({ nativeEvent: { error } })
    onLoadEnd?.()
  }
  const address = useAddress(picture, failed)
  const flat = StyleSheet.flatten(style) ?? {}
  const tint = tintColor ?? (flat.tintColor as string | undefined)
  // The prop wins over the style, and `cover` is left when neither says anything.
  const fit = resizeMode ?? (flat.resizeMode as ResizeMode | undefined) ?? 'cover'
  const started = useRef(onLoadStart)
  useEffect(() => {
    if (address) started.current?.()
  }, [address])
  const inColor = address && tint ? paintedPicture(address, tint) : undefined
  // The element shows the picture as it came, and goes on to do so until the painted one is loaded.
  const [isPlain, setPlain] = useState(false)
  const filter = tint && (!inColor || isPlain) ? tintFilter(tint) : ''
  // A radius of 4 with the tint `red` gives `blur(4px) url(#tint-red)`. With neither, the string
  // is empty and no filter is set.
  const filters = [blurRadius ? `blur(${blurRadius}px)` : '', filter].join(' ').trim()
  // The picture's own size comes before `style`, so the caller's size wins. The key is the
  // unpainted address: another picture gets a new element, while the swap to the painted copy
  // keeps the old one and leaves no gap.
  return (
    <View {...own} style={[BOX, picture && { width: picture.width, height: picture.height }, style]}>
      {address && (
        <img
          key={address}
          alt=""
          draggable={false}
          decoding="async"
          src={inColor ?? address}
          style={{ ...FILL, objectFit: FIT[fit], filter: filters || undefined }}
          onLoad={({ currentTarget }) => {
            if (tint) {
              // True after the picture as it came, false after the painted copy; this is what
              // takes the filter away.
              setPlain(!inColor)
              // This load is only the swap to the painted copy. The caller was already told when
              // the plain picture loaded, and must not hear of it twice.
              if (inColor && isPlain) return
              // The draw that `setPlain` asked for comes after this handler, so it already finds
              // the copy painted here. If painting fails, `inColor` stays undefined and the filter
              // stays on.
              paintPicture(currentTarget, address, tint)
            }
            const { naturalWidth: width, naturalHeight: height } = currentTarget
            onLoad?.({ nativeEvent: { source: { uri: picture?.uri ?? '', width, height } } })
            onLoadEnd?.()
          }}
          onError={() => failed('The picture could not be loaded.')}
        />
      )}
    </View>
  )
}

Image.prefetch = prefetchPicture
Image.getSize = (uri: string, done?: (width: number, height: number) => void, failed?: (error: unknown) => void) => {
  const size = measurePicture(uri)
  if (!done) return size
  size.then(({ width, height }) => done(width, height), failed)
}
Image.resolveAssetSource = (source: ImageProps['source']) => pictureOf(source)
Image.queryCache = () => Promise.resolve({})

/**
 * `ref` and `style` belong to the outer view, `imageStyle` to the picture. The children come after
 * the picture, so they are drawn over it.
 */
export function ImageBackground({
  children,
  imageStyle,
  style,
  ref,
  ...image
}: ImageProps & { imageStyle?: unknown; children?: ReactNode }) {
  return (
    <View ref={ref} style={style}>
      <Image {...image} style={[FILL, imageStyle]} />
      {children}
    </View>
  )
}

const BOX = { overflow: 'hidden', flexBasis: 'auto' }
const FILL = { position: 'absolute', top: 0, left: 0, width: '100%', height: '100%' } as const

/** The bundler hands packaged pictures over as addresses. */
function pictureOf(source: ImageProps['source']): PictureSource | undefined {
  if (typeof source === 'string') return { uri: source }
  // Of several sources the last one counts, whatever its size; an empty list gives no picture.
  if (Array.isArray(source)) return source.at(-1)
  return source ?? undefined
}

function useAddress(picture: PictureSource | undefined, failed: (error: string) => void): string | undefined {
  const uri = picture?.uri || undefined
  // An empty headers object counts as none, so the element loads the uri directly.
  const headers = picture?.headers && Object.keys(picture.headers).length > 0 ? picture.headers : undefined
  // By content: screens write the headers anew on every draw.
  const request = uri && headers && JSON.stringify([uri, headers])
  const [fetched, setFetched] = useState<{ request: string; address: string }>()
  const report = useRef(failed)
  // `failed` is a new function on every draw. Were it a dependency of the effect below, each draw
  // would release the picture and borrow it again.
  useLayoutEffect(() => {
    report.current = failed
  })
  useEffect(() => {
    if (!request) return
    const [from, sent] = JSON.parse(request)
    const borrowed = borrowPicture({ uri: from, headers: sent })
    let gone = false
    borrowed.address.then(
      address => !gone && setFetched({ request, address }),
      error => !gone && report.current(String(error)),
    )
    // Every borrow is paired with one release, and an answer that comes after it is ignored.
    return () => {
      gone = true
      borrowed.release()
    }
  }, [request])
  if (!request) return uri
  // Right after the source changes, `fetched` still holds the previous picture. Comparing the
  // requests keeps that one from showing under the new source.
  return fetched?.request === request ? fetched.address : undefined
}
