import channelStatic from '../../assets/channel-static.png'
import cardScrim from '../../assets/images/card-scrim.png'
import glow from '../../assets/images/glow.png'
import matchupTexture from '../../assets/images/matchup-texture.png'
import scrimBottom from '../../assets/images/scrim-bottom.png'
import scrimTop from '../../assets/images/scrim-top.png'
import stageScrim from '../../assets/images/stage-scrim.png'

/** The packaged pictures. All but the texture and the static are masks: they give the transparency, and `tintColor` the colour. */
export const image = { stageScrim, scrimBottom, scrimTop, cardScrim, glow, matchupTexture, channelStatic }
