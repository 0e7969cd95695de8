namespace Orvane.Game;

/// <summary>Raises the level cap of an imperishable item, at the cost of another of its set.</summary>
public class KQ_TranscendItemCtrl : PairPanel, ISmithyPanel
{
    [Needed]
    public ChangeSheet m_vInfoTextSet = null!;

    /// <summary>Flies into the target.</summary>
    [Needed]
    public SceneObject m_vTransMaterialItem = null!;

    /// <summary>The name of the set from which the material must come.</summary>
    public static string SetOf(KQ_GearItem vTarget) =>
        Localization.Get(
            KQ_ItemGroupData.GetItemGroupData(vTarget.a_vItemData?.a_iSetGroup ?? 0)?.a_strNameSetKey
                ?? "text_key_smith_plain_gear"
        );

    void ISmithyPanel.Follow() => ResetINFO();

    void ISmithyPanel.PlayResult() => OnItemTranscendStart();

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

    public void MoveTransItem()
    {
        m_vTransMaterialItem.Get<MoveTween>()!.To = m_vTransMaterialItem.Parent!.ToLocal(
            m_vItemUI.m_vItemUI.Owner.Position
        );
        ItemHeading.Launch(m_vTransMaterialItem);
    }

    protected override int PriceOf(KQ_GearItem vTarget) => Smithing.TranscendPrice(vTarget);

    protected override void Describe(KQ_GearItem vTarget)
    {
        ResetFormatKEY(
            m_vMaterialMSG,
            "text_key_ui_explain_material_transcend",
            SetOf(vTarget),
            SmithyTexts.Tab(KQ_InventoryUI.TabOf(vTarget))
        );
        m_vInfoTextSet.Clear().AddTranscendence(vTarget, vTarget.Copy(vCopy => vCopy.a_iTranscendence++));
    }

    private void SetResultPopup() =>
        KQ_InventoryUI.Current?.OnItemResultPopup(
            a_vItem?.Copy(vCopy => vCopy.a_iTranscendence--),
            a_vItem,
            true,
            KQ_InventoryUI.KQ_PopupDetailType.transcend
        );
}
