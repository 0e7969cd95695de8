namespace Orvane.Game;

// Costume popups call these methods on the screen below them. CostumeScreen overrides them, because only its screens
// open such popups.
public partial class KQ_UIBase
{
    /// <summary>Called when a costume was locked or unlocked.</summary>
    public virtual void CostumeProtected() { }

    /// <summary>Called when a costume gives its element to the gear set, or no longer does.</summary>
    public virtual void CostumeChemiPartSelect() { }

    /// <summary>Called when a costume gives its stats to the gear set, or no longer does.</summary>
    public virtual void CostumeStatSelect() { }

    /// <summary>Opens the popup that draws the stats or parts of a costume again.</summary>
    public virtual void CostumeModifyResponse(KQ_CostumeItem? vItem, KQ_CostumeModifyType eType) { }

    /// <summary>Called when the player has undone the last draw.</summary>
    public virtual void CostumeModifyRollbackResponse() { }

    public virtual void CostumeModifyClose(SceneObject? vOBJ) { }

    public virtual void OpenCostumeReinforceUI(KQ_CostumeItem? vItem, SceneObject? vParent) { }

    /// <summary>Called when a costume was levelled up, or when the player closes the popup for that.</summary>
    /// <param name="vOBJ">The popup.</param>
    /// <param name="vParent">The popup with the details of the costume.</param>
    /// <param name="bClose">True to close the popup. False if the costume can be levelled up again.</param>
    /// <param name="vBefore">The costume as it was before, or null if it has not changed.</param>
    public virtual void CloseCostumeReinforceUI(
        SceneObject? vOBJ,
        SceneObject? vParent,
        bool bClose,
        KQ_CostumeItem? vBefore
    ) { }

    public virtual void OpenCostumeAdvencementUI(KQ_CostumeItem? vItem, SceneObject? vParent) { }

    /// <summary>Called when a costume was upgraded, or when the player closes the popup for that.</summary>
    /// <param name="bUsed">True if the costume was upgraded.</param>
    public virtual void CloseCostumeAdvancementUI(bool bUsed, SceneObject? vOBJ, SceneObject? vParent) { }

    public virtual void CloseCostumeAdvancementResultUI(SceneObject? vOBJ) { }

    /// <summary>Called when costumes were sold.</summary>
    public virtual void SellCostumeResponse(List<long>? vCostumeIDs) { }

    /// <summary>Called when a costume was equipped or unequipped.</summary>
    public virtual void CostumeEquip() { }

    /// <summary>
    /// Shows a hero in the equipped costume again, for example after the player has tried on another one.
    /// </summary>
    public virtual void ResetEquipCostume(KQ_CharacterCtrl? vCharacter)
    {
        if (!vCharacter.Exists() || vCharacter.a_vCharacterDB is not { } vHero)
            return;

        var iGearSet = (int)vHero.a_eGearSetID;
        var vEquipped = vHero.a_vCOSTUMEITEMs.Find(vCostume => vCostume.a_bGearSet.ElementAtOrDefault(iGearSet));
        if (vEquipped != null)
            vHero.EquipCOSTUME(vEquipped);
        else
            vHero.ReleaseCOSTUME(KQ_CostumePart.body);

        // This dresses the figure in the gear and the costume that the hero has now.
        vCharacter.ResetGEARs();
    }

    public virtual void GotoCostumeShop() => KQ_ResMGR.a_inst.LoadScene("ui_scene_costume");
}
