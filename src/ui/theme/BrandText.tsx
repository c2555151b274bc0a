import { type ComponentProps, useMemo } from 'react'
import { Text } from 'react-native'
import { useBrand } from './BrandContext'
import { familyOf } from './familyOf'
import { familyIn } from './fonts'

/** Text in the operator's fonts: styled with a family of `font`, it is drawn in the look's family of the same role. */
export function BrandText({ style, ...rest }: ComponentProps<typeof Text>) {
  const look = useBrand()
  const family = familyOf(style)
  const replacement = (family && familyIn(look.font, family)) || family
  const branded = useMemo(
    // In the app's own look the families stay, and almost every text on screen is spared a second style.
    () => (replacement === family ? style : [style, { fontFamily: replacement }]),
    [style, family, replacement],
  )
  return <Text {...rest} style={branded} />
}
