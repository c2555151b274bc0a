// react-native-web draws an animated view anew on every frame, a frame late. Here the values go straight to the element,
// in the same frame as the scroll or the clock that moved them, as the device's animation thread does.

import { type ComponentType, type Ref, useCallback, useLayoutEffect, useReducer, useState } from 'react'
import { Animated as WebAnimated } from 'react-native-web'
import createReactDOMStyle from 'react-native-web/dist/exports/StyleSheet/compiler/createReactDOMStyle.js'
import preprocess from 'react-native-web/dist/exports/StyleSheet/preprocess.js'
import AnimatedProps from 'react-native-web/dist/vendor/react-native/Animated/nodes/AnimatedProps.js'
import { Image } from './Image'
import { FlatList, SectionList } from './lists'
import { ScrollView } from './ScrollView'
import { Text } from './Text'
import { View } from './View'

type Props = Record<string, unknown>

function createAnimatedComponent(Component: ComponentType<Props>) {
  return function AnimatedComponent({ ref, ...props }: Props & { ref?: Ref<unknown> }) {
    const [, redraw] = useReducer((count: number) => count + 1, 0)
    const [view] = useState(() => createAnimatedView(redraw))
    const node = view.nodeOf(props)
    useLayoutEffect(() => view.show(node), [view, node])
    useLayoutEffect(() => () => view.show(undefined), [view])
    const attach = useCallback(
      (instance: unknown) => {
        view.element = instance instanceof HTMLElement ? instance : undefined
        if (typeof ref === 'function') return ref(instance) as undefined
        if (ref) ref.current = instance
        return undefined
      },
      [view, ref],
    )
    return <Component {...node.__getValue()} ref={attach} />
  }
}

function createAnimatedView(redraw: () => void) {
  let shown: AnimatedProps | undefined
  let latest: { props: Props; node: AnimatedProps } | undefined
  const view = {
    element: undefined as HTMLElement | undefined,

    nodeOf(props: Props): AnimatedProps {
      if (!latest || !sameProps(latest.props, props)) latest = { props, node: new AnimatedProps(props, move) }
      return latest.node
    },

    show(node: AnimatedProps | undefined) {
      const before = shown
      shown = node
      node?.__attach()
      // Afterwards: a value that nobody watches any more stops its animation.
      before?.__detach()
      // It may have moved on between drawing and here.
      if (node) applyStyle(view.element, node.__getAnimatedValue().style)
    },
  }
  function move() {
    if (!shown) return
    const { style, ...others } = shown.__getAnimatedValue()
    // A drawing's path or a component's own setting is for React to draw.
    if (!view.element || Object.keys(others).length > 0) redraw()
    else applyStyle(view.element, style)
  }
  return view
}

function sameProps(a: Props, b: Props): boolean {
  const names = Object.keys(a)
  return names.length === Object.keys(b).length && names.every(name => Object.is(a[name], b[name]))
}

function applyStyle(element: HTMLElement | undefined, style: unknown) {
  if (!element || !style) return
  const css = createReactDOMStyle(preprocess(style as object), true)
  for (const [name, value] of Object.entries(css)) {
    ;(element.style as unknown as Record<string, string>)[name] = String(value)
  }
}

// There is no animation thread to hand over to; saying so on every animation would only bury real warnings.
const here = <Config extends object>(config: Config) => ({ ...config, useNativeDriver: false })

export const Animated = {
  ...WebAnimated,
  timing: (value: unknown, config: object) => WebAnimated.timing(value, here(config)),
  spring: (value: unknown, config: object) => WebAnimated.spring(value, here(config)),
  decay: (value: unknown, config: object) => WebAnimated.decay(value, here(config)),
  event: (mapping: unknown, config: object) => WebAnimated.event(mapping, here(config)),
  createAnimatedComponent,
  View: createAnimatedComponent(View as ComponentType<Props>),
  Text: createAnimatedComponent(Text),
  Image: createAnimatedComponent(Image as ComponentType<Props>),
  ScrollView: createAnimatedComponent(ScrollView as ComponentType<Props>),
  FlatList: createAnimatedComponent(FlatList),
  SectionList: createAnimatedComponent(SectionList),
}
