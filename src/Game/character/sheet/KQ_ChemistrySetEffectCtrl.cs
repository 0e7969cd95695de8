namespace Orvane.Game;

/// <summary>
/// Diagram of the hero's chemistry: a marker for each part of the gear, and lines between the parts that are paired. A
/// pair with the same element has a thick line, and if both items belong to the same set, a thin line inside it.
/// </summary>
public class KQ_ChemistrySetEffectCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/Character/ui_chemistry_lines";

    /// <summary>Thin lines, in the order of the chemistry table. Code places all lines between their parts.</summary>
    public Sprite?[]? m_vThinSet;

    /// <summary>Thick lines, in the same order.</summary>
    public Sprite?[]? m_vThickSet;

    /// <summary>Grey lines, in the same order. They are always shown.</summary>
    public Sprite?[]? m_vTracks;

    /// <summary>
    /// Markers of the parts, by <see cref="KQ_EquipPart"/>. The parent of each marker must have the same parent as the
    /// lines.
    /// </summary>
    public Sprite?[]? m_vItemColorSet;

    public enum KQ_ChemistryLineThickType
    {
        none,
        thin,
        thick,
        count,
    }

    /// <summary>Shows the chemistry of a unit's hero. Without a unit, this is the player's selected hero.</summary>
    public void ResetUI(KQ_UnitBase? vUnit = null) => Show(GetHero(vUnit), vItems: null);

    /// <summary>Shows the chemistry of a unit's hero, but the markers have the colours of the given items.</summary>
    public void ResetChemiLine(IReadOnlyList<KQ_GearItem?> vItems, KQ_UnitBase? vUnit) => Show(GetHero(vUnit), vItems);

    /// <summary>Shows the hero's chemistry.</summary>
    /// <param name="vItems">Items for the markers, by part. Null for the hero's equipped gear.</param>
    public void Show(KQ_CharacterDB? vDB, IReadOnlyList<KQ_GearItem?>? vItems = null)
    {
        if (vDB == null)
            return;

        for (var iLine = 0; iLine < m_vThickSet?.Length; iLine++)
            ShowLine(iLine, vDB);

        for (var ePart = KQ_EquipPart.weapon; ePart < KQ_EquipPart.count; ePart++)
        {
            var vItem = vItems == null ? vDB.GetGearItem(ePart) : vItems.ElementAtOrDefault((int)ePart);
            var eElement = vItem?.GetElementType(bCostumeApplied: true, vDB) ?? KQ_ElementType.None;
            GetItemColorSet(ePart).OrNull()?.Owner.SetActive(vItem != null);
            SetLineColor(GetItemColorSet(ePart), eElement);
        }
    }

    /// <summary>Returns the marker of a part.</summary>
    public virtual Sprite? GetItemColorSet(KQ_EquipPart ePart) => m_vItemColorSet.At((int)ePart);

    /// <summary>
    /// Returns true if the items of two parts match, so that the line between them is shown. Also gives the line the
    /// colour of their element.
    /// </summary>
    /// <param name="eThick">A thin line is only shown if both items belong to the same set.</param>
    public bool IsEnableObject(
        Sprite? vSprite,
        KQ_EquipPart eOne,
        KQ_EquipPart eTwo,
        KQ_ChemistryLineThickType eThick,
        KQ_CharacterDB? vDB
    )
    {
        var vOne = vDB?.GetGearItem(eOne);
        var vTwo = vDB?.GetGearItem(eTwo);
        if (vOne == null || vTwo == null)
            return false;

        var eElement = vOne.GetElementType(bCostumeApplied: true, vDB);
        if (eElement != vTwo.GetElementType(bCostumeApplied: true, vDB))
            return false;

        var bIsSameSet = vOne.a_vItemData?.a_iSetGroup == vTwo.a_vItemData?.a_iSetGroup;
        if (eThick == KQ_ChemistryLineThickType.thin && !bIsSameSet)
            return false;

        SetLineColor(vSprite, eElement);
        return true;
    }

    /// <summary>Gives a line or a marker the colour of an element.</summary>
    public void SetLineColor(Sprite? vSprite, KQ_ElementType eElement) =>
        vSprite.OrNull()?.Colour = ColourTags.MakeReadable(KQ_ItemCtrl.GetElementTypeColor(eElement) with { A = 1 });

    private static KQ_CharacterDB? GetHero(KQ_UnitBase? vUnit) =>
        vUnit.Exists() ? vUnit.a_vCharacterDB : Account.GetCharacterDB();

    private Vector3 GetPosition(KQ_EquipPart ePart) =>
        GetItemColorSet(ePart).OrNull()?.Owner.Parent.OrNull()?.LocalPosition ?? default;

    /// <summary>
    /// Shows the connection between two parts of the gear. A thick line says that both items have the same element, and
    /// a thin line that they also belong to the same set.
    /// </summary>
    /// <param name="iLine">Index of the line. The ids in the table begin at 1.</param>
    private void ShowLine(int iLine, KQ_CharacterDB vHero)
    {
        if (KQ_ItemChemiData.GetData(iLine + 1) is not { } vRow)
            return;

        var eOne = (KQ_EquipPart)vRow.a_iPartOne;
        var eTwo = (KQ_EquipPart)vRow.a_iPartTwo;

        // This grey line is shown even if the items do not match.
        PlaceLine(m_vTracks.At(iLine), eOne, eTwo, bShown: true);

        // IsEnableObject returns whether the items match. If so, it gives the line the colour of their element.
        var vThickLine = m_vThickSet.At(iLine);
        var hasSameElement = IsEnableObject(vThickLine, eOne, eTwo, KQ_ChemistryLineThickType.thick, vHero);
        PlaceLine(vThickLine, eOne, eTwo, bShown: hasSameElement);

        var vThinLine = m_vThinSet.At(iLine);
        var hasSameSet = IsEnableObject(vThinLine, eOne, eTwo, KQ_ChemistryLineThickType.thin, vHero);
        PlaceLine(vThinLine, eOne, eTwo, bShown: hasSameSet);
    }

    /// <summary>Places a line so that it reaches from one part to the other.</summary>
    private void PlaceLine(Sprite? vLine, KQ_EquipPart eOne, KQ_EquipPart eTwo, bool bShown)
    {
        if (!vLine.Exists())
            return;

        var vStart = GetPosition(eOne);
        var vDirection = GetPosition(eTwo) - vStart;
        var fAngle = MathF.Atan2(vDirection.Y, vDirection.X);
        vLine.Owner.SetActive(bShown);
        vLine.Width = vDirection.Length();
        vLine.Owner.LocalPosition = vStart + vDirection / 2;
        vLine.Owner.LocalRotation = Quaternion.CreateFromAxisAngle(Vector3.UnitZ, fAngle);
    }
}
