namespace Orvane.Game;

// What the costume popups tell the screen that they lie on. The costume shop and the inventory override these.
public partial class KQ_UIBase
{
    public virtual void CostumeProtected() { }

    public virtual void CostumeChemiPartSelect() { }

    public virtual void CostumeStatSelect() { }

    public virtual void CostumeModifyResponse(KQ_CostumeItem? vItem, KQ_CostumeModifyType eType) { }

    public virtual void CostumeModifyRollbackResponse() { }

    public virtual void CostumeModifyClose(SceneObject? vOBJ) { }

    public virtual void OpenCostumeReinforceUI(KQ_CostumeItem? vItem, SceneObject? vParent) { }

    public virtual void CloseCostumeReinforceUI(
        SceneObject? vOBJ,
        SceneObject? vParent,
        bool bClose,
        KQ_CostumeItem? vBefore
    ) { }

    public virtual void OpenCostumeAdvencementUI(KQ_CostumeItem? vItem, SceneObject? vParent) { }

    public virtual void CloseCostumeAdvancementUI(bool bUsed, SceneObject? vOBJ, SceneObject? vParent) { }

    public virtual void CloseCostumeAdvancementResultUI(SceneObject? vOBJ) { }

    public virtual void SellCostumeResponse(List<long>? vCostumeIDs) { }

    public virtual void CostumeEquip() { }

    /// <summary>Dresses a unit in the costume that its owner wears, as after trying on another one.</summary>
    public virtual void ResetEquipCostume(KQ_CharacterCtrl? vCharacter)
    {
        if (!vCharacter.Exists() || vCharacter.a_vCharacterDB is not { } vDB)
            return;

        if (
            vDB.a_vCOSTUMEITEMs.Find(vCostume => vCostume.a_bGearSet.ElementAtOrDefault((int)vDB.a_eGearSetID)) is
            { } vWorn
        )
        {
            vCharacter.EquipCostume(vWorn);
            vDB.EquipCOSTUME(vWorn);
        }
        else
        {
            vDB.ReleaseCOSTUME(KQ_CostumePart.body);
        }

        vCharacter.ResetGEARs();
    }

    public virtual void GotoCostumeShop() => KQ_ResMGR.a_inst.LoadScene("ui_scene_costume");
}
