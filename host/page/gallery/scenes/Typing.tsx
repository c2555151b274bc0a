import { useState } from 'react'
import { View } from 'react-native'
import { GlassField } from '../../../../src/ui/glass/GlassField'
import { tell } from '../log'
import { at, Spot } from '../Spot'

/** Text entry with the system keyboard. The field goes away by itself when it reads "leave". */
export function Typing() {
  const [name, setName] = useState('')
  return (
    <View style={{ flex: 1 }}>
      {name !== 'leave' && (
        <View style={at(60, 60, 600, 90)}>
          <GlassField
            label="Name"
            value={name}
            hasTVPreferredFocus
            onChangeText={setName}
            onSubmitEditing={() => tell('submitted')}
            onBlur={() => tell('typing ended')}
          />
        </View>
      )}
      <Spot name="below" at={at(60, 220)} />
    </View>
  )
}
