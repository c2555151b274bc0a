import { Text as WebText } from 'react-native-web'

/** The device draws every blank; a browser would join them on a line that may not wrap. */
const oneLine = { whiteSpace: 'pre' }

type TextProps = Record<string, unknown> & {
  ellipsizeMode?: 'head' | 'middle' | 'tail' | 'clip'
  numberOfLines?: number
}

/** Browsers cut a line at its end only. A field that is being typed in shows its end, and cuts the beginning. */
export function Text({ style, ...rest }: TextProps) {
  if (rest.numberOfLines !== 1) return <WebText {...rest} style={style} />
  const props: TextProps = { ...rest, style: [style, oneLine] }
  if (props.ellipsizeMode !== 'head') return <WebText {...props} />
  // In a line that runs the other way the end is on the left; the words inside keep their own direction.
  return (
    <WebText {...props} dir="rtl" style={[props.style, { textAlign: 'left' }]}>
      <WebText dir="ltr" style={{ unicodeBidi: 'isolate' }}>
        {props.children}
      </WebText>
    </WebText>
  )
}
