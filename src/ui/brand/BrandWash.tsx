import { Image, StyleSheet } from 'react-native'
import { useBrand } from '../theme/BrandContext'
import { u } from '../theme/layout'
import { image } from '../theme/pictures'
import { washColor } from './washColor'

/** How strong the glow in the upper left is, and its answer in the lower right. A glow of 0 is not drawn. */
export const WASH_STRENGTH = { lead: 0.16, answer: 0 }

/** A soft glow in the operator's colour, laid over a backdrop that fills the screen. */
export function BrandWash() {
  const tint = washColor(useBrand())
  return (['lead', 'answer'] as const)
    .filter(place => WASH_STRENGTH[place] > 0)
    .map(place => (
      <Image key={place} aria-hidden source={image.glow} resizeMode="stretch" tintColor={tint} style={styles[place]} />
    ))
}

const glow = { position: 'absolute', width: u(1440), height: u(1000) } as const
const styles = StyleSheet.create({
  lead: { ...glow, left: u(-560), top: u(-500), opacity: WASH_STRENGTH.lead },
  answer: { ...glow, right: u(-420), bottom: u(-380), opacity: WASH_STRENGTH.answer },
})
