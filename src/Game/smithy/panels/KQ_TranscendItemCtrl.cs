namespace Orvane.Game;

/// <summary>
/// Panel that transcends an item of the highest grade, which raises its highest level. Another item of the same set is
/// used up for it.
/// </summary>
public class KQ_TranscendItemCtrl : PairPanel, ISmithyPanel
{
    /// <summary>Shows how the item would change.</summary>
    [Needed]
    public ChangeSheet m_vInfoTextSet = null!;

    /// <summary>The material. It flies to the item when the work begins.</summary>
    [Needed]
    public SceneObject m_vTransMaterialItem = null!;

    /// <summary>Returns the name of the set to which the item, and therefore the material, belongs.</summary>
    public static string GetSetName(KQ_GearItem vTarget)
    {
        var vSet = KQ_ItemGroupData.GetItemGroupData(vTarget.a_vItemData?.a_iSetGroup ?? 0);
        return Localization.Get(vSet?.a_strNameSetKey ?? "text_key_smith_plain_gear");
    }

    void ISmithyPanel.PlayResult() => OnItemTranscendStart();

    /// <summary>
    /// Called when the service has transcended the item. Plays the animation that leads to the result.
    /// </summary>
    public void OnItemTranscendStart()
    {
        m_vStartBtn.Owner.SetActive(false);
        OnItemTranscendFinished();
        MoveTransItem();
    }

    public void OnItemTranscendFinished()
    {
        a_bOnMatItem = false;
        SetResultPopup();
    }

    /// <summary>Lets the material fly to the item.</summary>
    public void MoveTransItem()
    {
        var vItemPosition = m_vItemUI.m_vItemUI.Owner.Position;
        m_vTransMaterialItem.Get<MoveTween>()!.To = m_vTransMaterialItem.Parent!.ToLocal(vItemPosition);
        ItemHeading.PlayTweens(m_vTransMaterialItem);
    }

    protected override int GetPrice(KQ_GearItem vTarget) => Smithing.GetTranscendPrice(vTarget);

    /// <summary>Tells which material is needed, and shows the new highest level.</summary>
    protected override void ShowExplanation(KQ_GearItem vTarget)
    {
        ResetFormatKEY(
            m_vMaterialMSG,
            "text_key_ui_explain_material_transcend",
            GetSetName(vTarget),
            SmithyTexts.GetTabName(KQ_InventoryUI.TabOf(vTarget))
        );
        var vPreview = vTarget.Copy(vCopy => vCopy.a_iTranscendence++);
        m_vInfoTextSet.Clear().AddTranscendence(vTarget, vPreview);
    }

    /// <summary>Fills the result window, which opens when the animation has ended.</summary>
    private void SetResultPopup()
    {
        var vBefore = a_vItem?.Copy(vCopy => vCopy.a_iTranscendence--);
        KQ_InventoryUI.Current?.OnItemResultPopup(
            vBefore,
            a_vItem,
            bMixCheck: true,
            KQ_InventoryUI.KQ_PopupDetailType.transcend
        );
    }
}
