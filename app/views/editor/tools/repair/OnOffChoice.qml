import Orvo.EditorTools

GroupChoice {
    options: [
        {
            value: false,
            label: "Off"
        },
        {
            value: true,
            label: "On"
        }
    ]
}
