import { View } from 'react-native'
import { Path, Svg } from 'react-native-svg'
import { useTheme } from '../theme/BrandContext'

const WIDTH = 217.75
const HEIGHT = 66

// K, the crossbar-less A, V, the leg of the R, I. The R's stem and bowl are one stroke of the same weight.
const LETTERS = [
  'M0 0H5.5V60H0Z M34 0H41.2L5.5 36.6V29.2Z M13.8 28L17.6 24.1L44.5 60H37.5Z',
  'M54 60L77.2 0H83.2L106.4 60H100.4L80.2 7.6L60 60Z',
  'M98 0H104L124.2 52.4L144.4 0H150.4L127.2 60H121.2Z',
  'M177.5 33H183.7L198 60H191.6Z',
  'M206.25 0H211.75V60H206.25Z',
].join('')
const BOWL = 'M162.75 60V2.75H180A15.6 15.6 0 0 1 180 33.95H162.75'

/** The product name in letters of our own, `height` high with its margin. */
export function KavriWordmark({ height }: { height: number }) {
  const { ivory } = useTheme()
  const width = (height * WIDTH) / HEIGHT
  return (
    <View accessible accessibilityLabel="Kavri" accessibilityRole="image" style={{ width, height }}>
      <Svg width={width} height={height} viewBox={`-3 -3 ${WIDTH} ${HEIGHT}`}>
        <Path d={LETTERS} fill={ivory} />
        <Path d={BOWL} fill="none" stroke={ivory} strokeWidth={5.5} />
      </Svg>
    </View>
  )
}
