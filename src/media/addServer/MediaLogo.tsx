/*
 * Draws a provider's mark as a single SVG path, in its brand colour when lit and in the theme's
 * ivory otherwise. A wordmark is twice as wide as it is high, so a size of 40 gives 80 by 40,
 * matching its 24 by 12 viewBox.
 */
import { Path, Svg } from 'react-native-svg'
import { useTheme } from '../../ui/theme/BrandContext'
import { mediaBrand } from '../../ui/theme/palette'
import { MEDIA_LOGOS, type MediaProvider } from './mediaMarks'

type Props = {
  provider: MediaProvider
  /** In its maker's colour. */
  lit: boolean
  /** Its height. */
  size: number
}

export function MediaLogo({ provider, lit, size }: Props) {
  const { ivory } = useTheme()
  const { path, isWordmark } = MEDIA_LOGOS[provider]
  return (
    <Svg
      testID={`logo-${provider}`}
      width={isWordmark ? size * 2 : size}
      height={size}
      viewBox={isWordmark ? '0 6 24 12' : '0 0 24 24'}
    >
      <Path d={path} fill={lit ? mediaBrand[provider] : ivory} />
    </Svg>
  )
}
