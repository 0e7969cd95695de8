namespace Orvane.Game;

// Shows a hero's gear and costumes on the 3D model, with the effects of their grades. If all ten pieces have the same
// element, there are also effects of their chemistry.
public partial class KQ_CharacterCtrl
{
    /// <summary>Rows in the table of chemistry lines. Each connects two pieces of gear.</summary>
    private const int ChemistryLineCount = 18;

    /// <summary>
    /// Effects that each piece has if all ten have the same element. The index is the lowest grade of the pieces, a
    /// value of <see cref="KQ_ItemGradeType"/>.
    /// </summary>
    public SceneObject?[]? m_vChemiGradeFXs;

    /// <summary>
    /// Effects of single pieces. The index is the grade of the piece, a value of <see cref="KQ_ItemGradeType"/>.
    /// </summary>
    public SceneObject?[]? m_vGradeFXs;

    /// <summary>
    /// Effects of the hero if all ten pieces have the same element and belong to one set. The index is a value of
    /// <see cref="KQ_ElementType"/>.
    /// </summary>
    public SceneObject?[]? m_vCompleteChemiFXs;

    /// <summary>
    /// Effects of the hero if all ten pieces have the same element, but belong to several sets. The index is a value of
    /// <see cref="KQ_ElementType"/>.
    /// </summary>
    public SceneObject?[]? m_vInCompleteChemiFXs;

    // Current effects of the pieces. The index is a value of KQ_EquipPart.
    private readonly SceneObject?[] m_vChemiGradeOBJs = new SceneObject?[(int)KQ_EquipPart.count];
    private readonly SceneObject?[] m_vGradeOBJs = new SceneObject?[(int)KQ_EquipPart.count];

    private static KQ_AncientForceUI? AncientScreen => KQ_UIBase.a_vCurrentUI as KQ_AncientForceUI;

    /// <summary>
    /// Returns true if all pairs of gear in the chemistry table have this element, and both pieces of each pair belong
    /// to the same set. Pairs with a missing piece are ignored.
    /// </summary>
    public static bool CheckCompleteChemi(KQ_CharacterDB vDB, KQ_ElementType eElementType)
    {
        for (var iLine = 1; iLine <= ChemistryLineCount; iLine++)
        {
            if (KQ_ItemChemiData.GetData(iLine) is not { } vLine)
                continue;

            var vFirst = vDB.GetGearItem((KQ_EquipPart)vLine.a_iPartOne);
            var vSecond = vDB.GetGearItem((KQ_EquipPart)vLine.a_iPartTwo);
            if (vFirst == null || vSecond == null)
                continue;

            var hasElement =
                vFirst.GetElementType(bCostumeApplied: true, vDB) == eElementType
                && vSecond.GetElementType(bCostumeApplied: true, vDB) == eElementType;
            var isOneSet = vFirst.a_vItemData?.a_iSetGroup == vSecond.a_vItemData?.a_iSetGroup;
            if (!hasElement || !isOneSet)
                return false;
        }

        return true;
    }

    /// <summary>Shows the gear and costumes of the hero's record.</summary>
    public virtual void ResetGEARs() => ResetGEARs(a_vCharacterDB);

    /// <summary>Shows the gear and costumes of any record, for example to preview a set.</summary>
    public virtual void ResetGEARs(KQ_CharacterDB? vDB)
    {
        if (vDB == null)
            return;

        // If all pieces have the same element (chemistry), each one has the effect of their lowest grade.
        var eChemiGrade = ResetChemiFXs(vDB);

        // Some costumes hide other parts of the body. This comes before the gear, because hidden parts show none.
        ResetHideMesh(vDB);
        for (var ePart = KQ_MeshPart.weapon; ePart < KQ_MeshPart.count; ePart++)
        {
            // A weapon always has the effect of its own grade, even if the other pieces have different elements.
            var vGear = vDB.GetGearItem(ePart);
            var eGrade = ePart == KQ_MeshPart.weapon && vGear != null ? vGear.a_eGrade : eChemiGrade;
            EquipGear(vGear, eGrade, vDB);
        }

        for (var ePart = KQ_CostumePart.body; ePart < KQ_CostumePart.count; ePart++)
            EquipCostume(vDB.GetCostumeItem(ePart));
    }

    /// <summary>
    /// Hides the body parts that the hero's costumes cover. Also lets the player switch off the helmets of their own
    /// heroes in the options.
    /// </summary>
    public virtual void ResetHideMesh(KQ_CharacterDB? vDB)
    {
        for (var ePart = KQ_MeshPart.weapon; ePart < KQ_MeshPart.count; ePart++)
            m_vMeshParts.At((int)ePart).OrNull()?.SetActive(vDB?.CheckHideMesh(ePart) != true);

        var vHelmet = m_vMeshParts.At((int)KQ_MeshPart.helmet).OrNull();
        if (vHelmet != null && !vHelmet.Get<HelmetOption>().Exists() && Account.Heroes.Contains(vDB))
            vHelmet.Add<HelmetOption>();
    }

    /// <summary>
    /// Shows the effect of chemistry, which a hero has if all ten pieces of gear have the same element. Returns the
    /// lowest grade of the pieces then, otherwise none.
    /// </summary>
    public virtual KQ_ItemGradeType ResetChemiFXs(KQ_CharacterDB? vDB)
    {
        HideChemiFXs();
        if (vDB == null || FindChemistry(vDB) is not { } vChemistry)
            return KQ_ItemGradeType.none;

        ShowChemistry(vDB, vChemistry.Element);
        return vChemistry.LowestGrade;
    }

    /// <summary>
    /// Returns the common element of all pieces of gear, and the lowest of their grades. Returns null if a piece is
    /// missing or has another element.
    /// </summary>
    private static (KQ_ElementType Element, KQ_ItemGradeType LowestGrade)? FindChemistry(KQ_CharacterDB vDB)
    {
        const KQ_ItemGradeType eHighestGrade = KQ_ItemGradeType.imperishability;
        var eLowestGrade = eHighestGrade;
        var eElement = KQ_ElementType.None;
        for (var ePart = KQ_EquipPart.weapon; ePart < KQ_EquipPart.count; ePart++)
        {
            var vGear = vDB.GetGearItem(ePart);
            if (vGear?.a_vItemData == null)
                return null;

            // All pieces must have the element of the first one. None means that there was no piece before, because all
            // gear has an element.
            var eElementOfPiece = vGear.GetElementType(bCostumeApplied: true, vDB);
            if (eElement == KQ_ElementType.None)
                eElement = eElementOfPiece;

            if (eElementOfPiece != eElement)
                return null;

            if (vGear.a_eGrade < eLowestGrade)
                eLowestGrade = vGear.a_eGrade;
        }

        return (eElement, eLowestGrade);
    }

    /// <summary>Shows the effect of an element. It is stronger if the pieces of gear also belong to one set.</summary>
    private void ShowChemistry(KQ_CharacterDB vHero, KQ_ElementType eElement)
    {
        var vOneSetEffect = m_vCompleteChemiFXs.At((int)eElement).OrNull();
        var vMixedEffect = m_vInCompleteChemiFXs.At((int)eElement).OrNull();
        if (vOneSetEffect == null || vMixedEffect == null)
            return;

        var vEffect = CheckCompleteChemi(vHero, eElement) ? vOneSetEffect : vMixedEffect;
        vEffect.SetActive(true);
    }

    /// <summary>Shows a piece of gear with its effects. Does nothing if its body part is hidden.</summary>
    /// <param name="eChemiGrade">
    /// Own grade of a weapon. For other gear, the lowest grade of all pieces if they have the same element, or none.
    /// </param>
    public virtual void EquipGear(KQ_GearItem? vGear, KQ_ItemGradeType eChemiGrade, KQ_CharacterDB? vDB)
    {
        vDB ??= a_vCharacterDB;
        if (vDB == null || vGear?.a_vItemData is not { } vRow)
            return;

        var isPartHidden = m_vMeshParts.At((int)vRow.a_eMeshPartID).OrNull() is not { Active: true };
        if (isPartHidden)
            return;

        // Each piece can have two effects: one if all pieces have the same element (chemistry), and one for its own
        // grade. They replace the earlier effects of the piece.
        var vChemistryFX = PrepareGradeFX(m_vChemiGradeOBJs, m_vChemiGradeFXs, eChemiGrade, vGear, vDB);
        var vGradeFX = PrepareGradeFX(m_vGradeOBJs, m_vGradeFXs, vGear.a_eGrade, vGear, vDB);

        // An ancient weapon has a second look, which the player can unlock.
        var strMesh = HasUnlockedLook(vRow, eChemiGrade, vDB) ? vRow.a_strUnlockedMeshPack : vRow.a_strMeshPack;
        ResetMeshPart(
            (byte)vRow.a_eMeshPartID,
            strMesh,
            [vChemistryFX.OrNull()?.Get<KQ_MeshPartsCtrl>(), vGradeFX.OrNull()?.Get<KQ_MeshPartsCtrl>()]
        );
        SetDyeOfPart(vRow.a_eMeshPartID, SetDyes.FindDye(vRow));
    }

    /// <summary>
    /// Shows a costume, also on a body part that another costume hides. It replaces the gear there, with its effects.
    /// </summary>
    public virtual void EquipCostume(KQ_CostumeItem? vCostume)
    {
        if (vCostume?.a_vCostumeItemData is not { } vRow)
            return;

        if (m_vMeshParts.At((int)vRow.a_eMeshPartID).OrNull() is not { } vPart)
            return;

        ClearGradeFX(m_vChemiGradeOBJs, vRow.a_eMeshPartID);
        ClearGradeFX(m_vGradeOBJs, vRow.a_eMeshPartID);
        vPart.SetActive(true);
        ResetMeshPart((byte)vRow.a_eMeshPartID, vRow.a_strMeshPack, vMeshPartsCtrls: null);
        SetDyeOfPart(vRow.a_eMeshPartID, vDye: null);
    }

    /// <summary>Replaces the grade effect of a piece of gear. Returns the new one, or null if there is none.</summary>
    /// <param name="vOBJs">Current effects of the pieces.</param>
    /// <param name="vFXs">Templates of the effects by grade.</param>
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

        // Some grades have a template for each element.
        var vTemplate = vFXs.At((int)eGrade);
        if (vTemplate.OrNull()?.Get<KQ_ElementCtrl>().OrNull() is { } vTemplatesByElement)
            vTemplate = vTemplatesByElement.GetElementFX(vItem.GetElementType(bCostumeApplied: true, vDB));

        if (m_vMeshParts.At((int)vRow.a_eMeshPartID).OrNull() is not { } vPart)
            return null;

        var vEffect = vTemplate.OrNull()?.Clone(vPart);
        vOBJs[(int)vRow.a_eEquipPartID] = vEffect;
        return vEffect;
    }

    public virtual void ClearGradeFX(SceneObject?[] vOBJs, KQ_MeshPart eMeshPartID)
    {
        if (vOBJs.At((int)eMeshPartID).OrNull() is not { } vEffect)
            return;

        vEffect.Destroy();
        vOBJs[(int)eMeshPartID] = null;
    }

    /// <summary>Shows only the weapon of the hero, for the ancient force screen.</summary>
    /// <param name="bBuff">True if the hero has the ancient soul.</param>
    public virtual void ResetAncintChar(bool bBuff)
    {
        for (var i = (int)KQ_MeshPart.weapon + 1; i < m_vMeshParts?.Length; i++)
            m_vMeshParts[i].OrNull()?.SetActive(false);

        Owner.FindDescendant("body").OrNull()?.SetActive(false);
        Owner.Get<GroundShadow>().OrNull()?.Enabled = false;
        HideChemiFXs();
        ResetRenderer(bBuff);
    }

    /// <summary>
    /// On the ancient force screen, makes the weapon look sealed, unless its set is liberated or the hero has the
    /// ancient soul.
    /// </summary>
    /// <param name="bBuff">True if the hero has the ancient soul.</param>
    public void ResetRenderer(bool bBuff)
    {
        if (bBuff || AncientScreen.OrNull() is not { } vScreen || vScreen.AncientLiberateCheck())
            return;

        var vMaterials = vScreen.a_vWaeponMaterialCtrls.OrNull();
        var vWeapon = m_vMeshParts.At((int)KQ_MeshPart.weapon).OrNull()?.Get<Renderer>().OrNull();
        if (vMaterials != null && vWeapon != null)
            Seal(vWeapon, vMaterials);
    }

    private static void Seal(Renderer vWeapon, KQ_MaterialCtrl vMaterials)
    {
        const int iSealed = 0;
        vMaterials.ResetRenderer(vWeapon);
        vMaterials.ResetMaterials(iSealed);
    }

    /// <summary>
    /// Returns true if a weapon has its second mesh: always on the ancient force screen, otherwise if its set is
    /// complete, of the highest grade and liberated.
    /// </summary>
    private static bool HasUnlockedLook(KQ_ItemData vRow, KQ_ItemGradeType eChemiGrade, KQ_CharacterDB vHero)
    {
        if (vRow.a_eEquipPartID != KQ_EquipPart.weapon || string.IsNullOrEmpty(vRow.a_strUnlockedMeshPack))
            return false;

        if (AncientScreen.Exists())
            return true;

        return eChemiGrade == KQ_ItemGradeType.imperishability
            && vHero.GetAncientByGroupID(vRow.a_iSetGroup)?.a_bLiberate == true
            && vHero.AncientForceItemCheck(vHero);
    }

    private void SetDyeOfPart(KQ_MeshPart ePart, Dye? vDye) =>
        m_vMeshParts.At((int)ePart).OrNull()?.Get<Renderer>().OrNull()?.Dye = vDye;

    private void HideChemiFXs()
    {
        m_vCompleteChemiFXs.HideAll();
        m_vInCompleteChemiFXs.HideAll();
    }
}
