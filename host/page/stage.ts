// The television's screen: 16:9, as large as the window was at the start. Later it is only scaled to fit, for the app
// works out its sizes once.

import { mark } from './focus/node'

const ASPECT = 16 / 9

export const stage = sizeIn(innerWidth, innerHeight)

function sizeIn(width: number, height: number) {
  const fitting = Math.min(width, height * ASPECT)
  return { width: Math.round(fitting), height: Math.round(fitting / ASPECT), scale: devicePixelRatio, fontScale: 1 }
}

export function fitStage(element: HTMLElement): void {
  mark(element, { element, traits: { transformed: true } })
  const scaleToWindow = () => {
    const scale = Math.min(innerWidth / stage.width, innerHeight / stage.height)
    element.style.transform = scale === 1 ? '' : `scale(${scale})`
  }
  element.style.width = `${stage.width}px`
  element.style.height = `${stage.height}px`
  scaleToWindow()
  addEventListener('resize', scaleToWindow)
}
