namespace Orvane.Game;

// Shows a character's gear and costumes on its model, with the effects of their grades and of their chemistry.
public partial class KQ_CharacterCtrl
{
    private const int ChemiLines = 18;

    /// <summary>
    /// What a part shows for the lowest grade of ten parts of one element, by <see cref="KQ_ItemGradeType"/>.
    /// </summary>
    public SceneObject?[]? m_vChemiGradeFXs;

    /// <summary>What a part shows for its own grade, by <see cref="KQ_ItemGradeType"/>.</summary>
    public SceneObject?[]? m_vGradeFXs;

    /// <summary>
    /// Objects of the figure that show ten parts of one element and one set, by <see cref="KQ_ElementType"/>.
    /// </summary>
    public SceneObject?[]? m_vCompleteChemiFXs;

    /// <summary>The same for ten parts of one element from several sets.</summary>
    public SceneObject?[]? m_vInCompleteChemiFXs;

    private readonly SceneObject?[] m_vChemiGradeOBJs = new SceneObject?[(int)KQ_EquipPart.count];
    private readonly SceneObject?[] m_vGradeOBJs = new SceneObject?[(int)KQ_EquipPart.count];

    private static KQ_AncientForceUI? AncientScreen => KQ_UIBase.a_vCurrentUI as KQ_AncientForceUI;

    /// <summary>Whether both ends of every line that is worn are of that element and of one set.</summary>
    public static bool CheckCompleteChemi(KQ_CharacterDB vDB, KQ_ElementType eElementType) =>
        Enumerable
            .Range(1, ChemiLines)
            .Select(KQ_ItemChemiData.GetData)
            .All(vLine =>
                vLine == null
                || vDB.GetGearItem((KQ_EquipPart)vLine.a_iPartOne) is not { } vOne
                || vDB.GetGearItem((KQ_EquipPart)vLine.a_iPartTwo) is not { } vTwo
                || (
                    vOne.GetElementType(true, vDB) == eElementType
                    && vTwo.GetElementType(true, vDB) == eElementType
                    && vOne.a_vItemData?.a_iSetGroup == vTwo.a_vItemData?.a_iSetGroup
                )
            );

    public virtual void ResetGEARs() => ResetGEARs(a_vCharacterDB);

    public virtual void ResetGEARs(KQ_CharacterDB? vDB)
    {
        if (vDB == null)
            return;

        var eChemiGrade = ResetChemiFXs(vDB);
        ResetHideMesh(vDB);
        for (var ePart = KQ_MeshPart.weapon; ePart < KQ_MeshPart.count; ePart++)
        {
            // The weapon needs no other part to shine.
            var vGear = vDB.GetGearItem(ePart);
            EquipGear(vGear, ePart == KQ_MeshPart.weapon && vGear != null ? vGear.a_eGrade : eChemiGrade, vDB);
        }

        for (var ePart = KQ_CostumePart.body; ePart < KQ_CostumePart.count; ePart++)
            EquipCostume(vDB.GetCostumeItem(ePart));
    }

    public virtual void ResetHideMesh(KQ_CharacterDB? vDB)
    {
        for (var ePart = KQ_MeshPart.weapon; ePart < KQ_MeshPart.count; ePart++)
            m_vMeshParts.At((int)ePart).OrNull()?.SetActive(vDB?.CheckHideMesh(ePart) != true);

        if (
            m_vMeshParts.At((int)KQ_MeshPart.helmet).OrNull() is { } vHelmet
            && !vHelmet.Get<HelmetOption>().Exists()
            && Account.Characters.Contains(vDB)
        )
        {
            vHelmet.Add<HelmetOption>();
        }
    }

    /// <summary>
    /// Shows what ten parts of one element give, and answers their lowest grade; none for any other gear.
    /// </summary>
    public virtual KQ_ItemGradeType ResetChemiFXs(KQ_CharacterDB? vDB)
    {
        HideChemiFXs();
        var (eGrade, eElement) = (KQ_ItemGradeType.imperishability, KQ_ElementType.None);
        for (var ePart = KQ_EquipPart.weapon; ePart < KQ_EquipPart.count; ePart++)
        {
            if (vDB?.GetGearItem(ePart) is not { a_vItemData: not null } vGear)
                return KQ_ItemGradeType.none;

            var eOwn = vGear.GetElementType(true, vDB);
            eElement = eElement == KQ_ElementType.None ? eOwn : eElement;
            if (eOwn != eElement)
                return KQ_ItemGradeType.none;

            eGrade = vGear.a_eGrade < eGrade ? vGear.a_eGrade : eGrade;
        }

        if (
            m_vCompleteChemiFXs.At((int)eElement).OrNull() is { } vComplete
            && m_vInCompleteChemiFXs.At((int)eElement).OrNull() is { } vMixed
        )
        {
            (CheckCompleteChemi(vDB!, eElement) ? vComplete : vMixed).SetActive(true);
        }

        return eGrade;
    }

    /// <summary>A hidden part is not dressed.</summary>
    public virtual void EquipGear(KQ_GearItem? vGear, KQ_ItemGradeType eChemiGrade, KQ_CharacterDB? vDB)
    {
        vDB ??= a_vCharacterDB;
        if (
            vDB == null
            || vGear?.a_vItemData is not { } vRow
            || m_vMeshParts.At((int)vRow.a_eMeshPartID).OrNull() is not { Active: true }
        )
        {
            return;
        }

        var vChemiFX = PrepareGradeFX(m_vChemiGradeOBJs, m_vChemiGradeFXs, eChemiGrade, vGear, vDB);
        var vGradeFX = PrepareGradeFX(m_vGradeOBJs, m_vGradeFXs, vGear.a_eGrade, vGear, vDB);
        var bAwakened =
            vRow.a_eEquipPartID == KQ_EquipPart.weapon
            && !string.IsNullOrEmpty(vRow.a_strMeshPack2)
            && (
                AncientScreen.Exists()
                || (
                    eChemiGrade == KQ_ItemGradeType.imperishability
                    && vDB.GetAncientByGroupID(vRow.a_iSetGroup)?.a_bLiberate == true
                    && vDB.AncientForceItemCheck(vDB)
                )
            );
        ResetMeshPart(
            (byte)vRow.a_eMeshPartID,
            bAwakened ? vRow.a_strMeshPack2 : vRow.a_strMeshPack,
            [vChemiFX.OrNull()?.Get<KQ_MeshPartsCtrl>(), vGradeFX.OrNull()?.Get<KQ_MeshPartsCtrl>()]
        );
        DyePart(vRow.a_eMeshPartID, SetDyes.Of(vRow));
    }

    /// <summary>A costume always shows, even on a part that another one hides.</summary>
    public virtual void EquipCostume(KQ_CostumeItem? vCostume)
    {
        if (
            vCostume?.a_vCostumeItemData is not { } vRow
            || m_vMeshParts.At((int)vRow.a_eMeshPartID).OrNull() is not { } vPart
        )
        {
            return;
        }

        ClearGradeFX(m_vChemiGradeOBJs, vRow.a_eMeshPartID);
        ClearGradeFX(m_vGradeOBJs, vRow.a_eMeshPartID);
        vPart.SetActive(true);
        ResetMeshPart((byte)vRow.a_eMeshPartID, vRow.a_strMeshPack, null);
        DyePart(vRow.a_eMeshPartID, null);
    }

    /// <summary>Replaces the living effect of the item's part with the one of that grade, if there is one.</summary>
    public virtual SceneObject? PrepareGradeFX(
        SceneObject?[] vOBJs,
        SceneObject?[]? vFXs,
        KQ_ItemGradeType eGrade,
        KQ_ItemBase? vItem,
        KQ_CharacterDB? vDB
    )
    {
        if (vItem?.a_vItemData is not { } vRow || (int)vRow.a_eEquipPartID >= vOBJs.Length)
            return null;

        ClearGradeFX(vOBJs, (KQ_MeshPart)vRow.a_eEquipPartID);
        var vTemplate = vFXs.At((int)eGrade);
        if (vTemplate.OrNull()?.Get<KQ_ElementCtrl>().OrNull() is { } vByElement)
            vTemplate = vByElement.GetElementFX(vItem.GetElementType(true, vDB));

        return m_vMeshParts.At((int)vRow.a_eMeshPartID).OrNull() is { } vPart
            ? vOBJs[(int)vRow.a_eEquipPartID] = vTemplate.OrNull()?.Clone(vPart)
            : null;
    }

    public virtual void ClearGradeFX(SceneObject?[] vOBJs, KQ_MeshPart eMeshPartID)
    {
        if (vOBJs.At((int)eMeshPartID).OrNull() is { } vFX)
        {
            vFX.Destroy();
            vOBJs[(int)eMeshPartID] = null;
        }
    }

    /// <summary>Leaves only the weapon in sight, for the ancient force screen.</summary>
    public virtual void ResetAncintChar(bool bBuff)
    {
        for (var i = (int)KQ_MeshPart.weapon + 1; i < m_vMeshParts?.Length; i++)
            m_vMeshParts[i].OrNull()?.SetActive(false);

        Owner.FindDescendant("body").OrNull()?.SetActive(false);
        Owner.Get<GroundShadow>().OrNull()?.Enabled = false;
        HideChemiFXs();
        ResetRenderer(bBuff);
    }

    /// <summary>There a weapon looks sealed until its set is liberated or its soul is lent.</summary>
    public void ResetRenderer(bool bBuff)
    {
        if (
            !bBuff
            && AncientScreen.OrNull() is { } vScreen
            && !vScreen.AncientLiberateCheck()
            && vScreen.a_vWaeponMaterialCtrls.OrNull() is { } vLooks
            && m_vMeshParts.At((int)KQ_MeshPart.weapon).OrNull()?.Get<Renderer>().OrNull() is { } vView
        )
        {
            vLooks.ResetRenderer(vView);
            vLooks.ResetMaterials(0);
        }
    }

    private void DyePart(KQ_MeshPart ePart, Dye? vDye) =>
        m_vMeshParts.At((int)ePart).OrNull()?.Get<Renderer>().OrNull()?.Dye = vDye;

    private void HideChemiFXs()
    {
        m_vCompleteChemiFXs.ShowOnly(-1);
        m_vInCompleteChemiFXs.ShowOnly(-1);
    }
}
