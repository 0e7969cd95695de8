namespace Orvane.Game;

/// <summary>
/// The ten parts and the lines between them: thick where two share an element, with a core where also a set.
/// </summary>
public class KQ_ChemistrySetEffectCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/Character/ui_chemistry_lines";

    /// <summary>Line n of the chemistry table at place n - 1. Code lays each between its two parts.</summary>
    public Sprite?[]? m_vThinSet;

    public Sprite?[]? m_vThickSet;

    /// <summary>The unlit lines.</summary>
    public Sprite?[]? m_vTracks;

    /// <summary>
    /// The markers, in the order of <see cref="KQ_EquipPart"/>. Each is the child of its part, a sibling of the lines.
    /// </summary>
    public Sprite?[]? m_vItemColorSet;

    public enum KQ_ChemistryLineThickType
    {
        none,
        thin,
        thick,
        count,
    }

    /// <summary>For the unit's character, or without a unit for the account's current one.</summary>
    public void ResetUI(KQ_UnitBase? vUnit = null) => Show(RecordOf(vUnit), null);

    /// <summary>The same lines, but the markers follow these ten items.</summary>
    public void ResetChemiLine(IReadOnlyList<KQ_GearItem?> vItems, KQ_UnitBase? vUnit) => Show(RecordOf(vUnit), vItems);

    public void Show(KQ_CharacterDB? vDB, IReadOnlyList<KQ_GearItem?>? vItems = null)
    {
        if (vDB == null)
            return;

        for (int i = 0; i < m_vThickSet?.Length; i++)
        {
            if (KQ_ItemChemiData.GetData(i + 1) is not { } vRow)
                continue;

            var (eOne, eTwo) = ((KQ_EquipPart)vRow.a_iPartOne, (KQ_EquipPart)vRow.a_iPartTwo);
            Lay(m_vTracks.At(i), eOne, eTwo, true);
            Lay(
                m_vThickSet.At(i),
                eOne,
                eTwo,
                IsEnableObject(m_vThickSet.At(i), eOne, eTwo, KQ_ChemistryLineThickType.thick, vDB)
            );
            Lay(
                m_vThinSet.At(i),
                eOne,
                eTwo,
                IsEnableObject(m_vThinSet.At(i), eOne, eTwo, KQ_ChemistryLineThickType.thin, vDB)
            );
        }

        for (var ePart = KQ_EquipPart.weapon; ePart < KQ_EquipPart.count; ePart++)
        {
            var vItem = vItems == null ? vDB.GetGearItem(ePart) : vItems.ElementAtOrDefault((int)ePart);
            GetItemColorSet(ePart).OrNull()?.Owner.SetActive(vItem != null);
            SetLineColor(GetItemColorSet(ePart), vItem?.GetElementType(true, vDB) ?? KQ_ElementType.None);
        }
    }

    public virtual Sprite? GetItemColorSet(KQ_EquipPart ePart) => m_vItemColorSet.At((int)ePart);

    /// <summary>Whether the line between two parts is lit; if so, the sprite takes its colour.</summary>
    public bool IsEnableObject(
        Sprite? vSprite,
        KQ_EquipPart eOne,
        KQ_EquipPart eTwo,
        KQ_ChemistryLineThickType eThick,
        KQ_CharacterDB? vDB
    )
    {
        if (vDB?.GetGearItem(eOne) is not { } vOne || vDB.GetGearItem(eTwo) is not { } vTwo)
            return false;

        var eElement = vOne.GetElementType(true, vDB);
        if (
            eElement != vTwo.GetElementType(true, vDB)
            || (
                eThick == KQ_ChemistryLineThickType.thin
                && vOne.a_vItemData?.a_iSetGroup != vTwo.a_vItemData?.a_iSetGroup
            )
        )
        {
            return false;
        }

        SetLineColor(vSprite, eElement);
        return true;
    }

    public void SetLineColor(Sprite? vSprite, KQ_ElementType eElement) =>
        vSprite.OrNull()?.Colour = ColourTags.MakeReadable(KQ_ItemCtrl.GetElementTypeColor(eElement) with { A = 1 });

    private static KQ_CharacterDB? RecordOf(KQ_UnitBase? vUnit) =>
        vUnit.Exists() ? vUnit.a_vCharacterDB : Account.GetCharacterDB();

    private Vector3 PlaceOf(KQ_EquipPart ePart) =>
        GetItemColorSet(ePart).OrNull()?.Owner.Parent.OrNull()?.LocalPosition ?? default;

    private void Lay(Sprite? vLine, KQ_EquipPart eOne, KQ_EquipPart eTwo, bool bShown)
    {
        if (!vLine.Exists())
            return;

        var vSpan = PlaceOf(eTwo) - PlaceOf(eOne);
        vLine.Owner.SetActive(bShown);
        vLine.Width = vSpan.Length();
        vLine.Owner.LocalPosition = PlaceOf(eOne) + vSpan / 2;
        vLine.Owner.LocalRotation = Quaternion.CreateFromAxisAngle(Vector3.UnitZ, MathF.Atan2(vSpan.Y, vSpan.X));
    }
}
