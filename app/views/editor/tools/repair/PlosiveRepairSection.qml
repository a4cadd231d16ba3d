import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorFrame
import Orvo.EditorTools

Column {
    id: root

    required property RepairTool repair

    spacing: 16

    EffectsSectionHeader {
        width: root.width
        icon: "plosive_repair"
        title: "Plosive repair"
        description: "Softens the harsh \"p\" and \"b\" pops that hit the mic too hard, so speech sounds smoother and more even across every take."
    }
    OnOffChoice {
        objectName: "effects.plosive_repair_toggle"
        width: root.width
        value: root.repair.plosivesRepaired
        label: "Plosive repair"
        onChanged: repaired => root.repair.repairPlosives(repaired)
    }
}
