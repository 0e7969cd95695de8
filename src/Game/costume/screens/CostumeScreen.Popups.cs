namespace Orvane.Game;

// The popup with the details of a costume, and those that open from there. Each popup gets a callback that closes it.
public abstract partial class CostumeScreen
{
    /// <summary>The open popups, the oldest first. Message boxes are not among them.</summary>
    private readonly List<SceneObject> m_vPopupStack = [];

    /// <summary>Called when the player clicks a costume in the list. Opens its details.</summary>
    public void CostumeSelectNotify(KQ_CostumeItem? vItem)
    {
        if (vItem != null)
            ShowDetail(OpenCostumePopup<KQ_CostumeDetailInfoCtrl>(KQ_CostumeDetailInfoCtrl.Template), vItem);
    }

    /// <summary>
    /// Called when the player clicks the slot of an equipped costume. Shows its details, also if those of another
    /// costume are open, because the slots are beside the popup.
    /// </summary>
    public void CostumeSlotDetailInfo(KQ_CostumeItem? vItem)
    {
        if (FindCostumePopup<KQ_CostumeDetailInfoCtrl>() is { } vPopup)
            ShowDetail(vPopup, vItem);
        else
            CostumeSelectNotify(vItem);
    }

    /// <summary>Closes the details of a costume.</summary>
    public void CostumeDetailInfoClose(SceneObject? vOBJ)
    {
        var isClosed = CloseCostumePopup(vOBJ);
        if (!isClosed || SellBar is not { } vBar)
            return;

        // The player may have locked or applied the costume, so that it cannot be sold any more.
        ResetGridOffset(KQ_CostumeSortType.Ascending);
        vBar.UpdateInfo([.. m_vSelectedForSale]);
    }

    public override void CostumeModifyResponse(KQ_CostumeItem? vItem, KQ_CostumeModifyType eType)
    {
        if (vItem == null || OpenUpgrade<KQ_CostumeModifyCtrl>(KQ_CostumeModifyCtrl.Template) is not { } vPopup)
            return;

        var onClose = CreateEventDelegate(this, nameof(CostumeModifyClose), vPopup.Owner);
        vPopup.ResetCTRL(ShownFigure, vItem, eType, onClose);
    }

    /// <summary>Opens the popup again, so that the player can draw once more.</summary>
    public override void CostumeModifyRollbackResponse()
    {
        var vPopup = FindCostumePopup<KQ_CostumeModifyCtrl>();
        CostumeModifyClose(vPopup?.Owner);
        Sounds.Play("ui_equip");
        if (vPopup != null)
            CostumeModifyResponse(FindCostumePopup<KQ_CostumeDetailInfoCtrl>()?.a_vITEM, vPopup.eModifyType);
    }

    public override void CostumeModifyClose(SceneObject? vOBJ)
    {
        CloseCostumePopup(vOBJ);
        RedrawCostumes();
    }

    public override void OpenCostumeReinforceUI(KQ_CostumeItem? vItem, SceneObject? vParent)
    {
        if (vItem == null || OpenUpgrade<KQ_CostumeReinforceCtrl>(KQ_CostumeReinforceCtrl.Template) is not { } vPopup)
            return;

        // The popup replaces the last two arguments.
        var onClose = CreateEventDelegate(this, nameof(CloseCostumeReinforceUI), vPopup.Owner, vParent, false, null);
        vPopup.ResetCTRL(ShownFigure, vItem, onClose);
    }

    /// <summary>
    /// Called when a costume was levelled up, or when the player closes the popup for that. Shows the result.
    /// </summary>
    public override void CloseCostumeReinforceUI(
        SceneObject? vOBJ,
        SceneObject? vParent,
        bool bClose,
        KQ_CostumeItem? vBefore
    )
    {
        if (bClose)
            CloseCostumePopup(vOBJ);

        RedrawCostumes();
        if (vBefore != null && GetShownCostume(vParent) is { } vItem)
            ShowUpgradeResult(vItem, vBefore.a_eGrade, vBefore.a_iUpgrade, KQ_CostumeRemodelingType.Reinforce);
    }

    /// <summary>Opens the popup that upgrades a costume to the next grade.</summary>
    /// <param name="vParent">The popup with the details of the costume.</param>
    public override void OpenCostumeAdvencementUI(KQ_CostumeItem? vItem, SceneObject? vParent)
    {
        if (vItem == null)
            return;

        if (OpenUpgrade<KQ_CostumeAdvancementCtrl>(KQ_CostumeAdvancementCtrl.Template) is not { } vPopup)
            return;

        // The popup replaces the first argument.
        var onClose = CreateEventDelegate(this, nameof(CloseCostumeAdvancementUI), false, vPopup.Owner, vParent);
        vPopup.ResetCTRL(vItem, onClose);
    }

    public override void CloseCostumeAdvancementUI(bool bUsed, SceneObject? vOBJ, SceneObject? vParent)
    {
        CloseCostumePopup(vOBJ);
        RedrawCostumes();
        if (!bUsed || GetShownCostume(vParent) is not { } vItem)
            return;

        // Before an upgrade, a costume has the highest level of the grade below.
        ShowUpgradeResult(vItem, vItem.a_eGrade - 1, KQ_CostumeItem.MaxLevel, KQ_CostumeRemodelingType.Advancement);
    }

    public override void CloseCostumeAdvancementResultUI(SceneObject? vOBJ) => CloseCostumePopup(vOBJ);

    /// <summary>Closes all popups, and ends selling.</summary>
    protected void CloseCostumePopups()
    {
        if (SellBar != null)
            ShowCostumeButtons(true);

        while (m_vPopupStack.Count > 0)
            CloseCostumePopup(m_vPopupStack[^1]);
    }

    /// <summary>Returns the open popup of a kind, or null.</summary>
    protected T? FindCostumePopup<T>()
        where T : Component =>
        m_vPopupStack.Select(vOBJ => vOBJ.OrNull()?.Get<T>()).FirstOrDefault(vCtrl => vCtrl != null);

    /// <summary>Opens a popup. Returns null if there is no such template.</summary>
    protected T? OpenCostumePopup<T>(string strPath)
        where T : Component
    {
        var vPopup = AddPopup<T>(strPath).OrNull();
        if (vPopup != null)
            m_vPopupStack.Add(vPopup.Owner);

        return vPopup;
    }

    /// <summary>Closes a popup. Returns false if it is not open.</summary>
    protected bool CloseCostumePopup(SceneObject? vOBJ)
    {
        var isOpen = vOBJ != null && m_vPopupStack.Remove(vOBJ);
        if (isOpen)
            DestroyUI(vOBJ);

        return isOpen;
    }

    /// <summary>Returns the costume that a popup with details shows.</summary>
    private static KQ_CostumeItem? GetShownCostume(SceneObject? vPopup) =>
        vPopup.OrNull()?.Get<KQ_CostumeDetailInfoCtrl>()?.a_vITEM;

    private void ShowDetail(KQ_CostumeDetailInfoCtrl? vPopup, KQ_CostumeItem? vItem)
    {
        if (vPopup == null)
            return;

        var onClose = CreateEventDelegate(this, nameof(CostumeDetailInfoClose), vPopup.Owner);
        vPopup.ResetCTRL(ShownFigure, vItem, onClose);
    }

    /// <summary>
    /// Opens a popup that improves a costume. The sheet with the hero's stats closes, because it covers it.
    /// </summary>
    private T? OpenUpgrade<T>(string strPath)
        where T : Component
    {
        ShowCharacterSheet(false);
        return OpenCostumePopup<T>(strPath);
    }

    /// <summary>Shows a costume that was improved.</summary>
    /// <param name="eGrade">The grade before.</param>
    /// <param name="iLevel">The level before.</param>
    private void ShowUpgradeResult(
        KQ_CostumeItem vItem,
        KQ_ItemGradeType eGrade,
        int iLevel,
        KQ_CostumeRemodelingType eType
    )
    {
        var vPopup = OpenCostumePopup<KQ_CostumeRemodelingResultCtrl>(KQ_CostumeRemodelingResultCtrl.Template);
        if (vPopup == null)
            return;

        var onClose = CreateEventDelegate(this, nameof(CloseCostumeAdvancementResultUI), vPopup.Owner);
        vPopup.ResetCTRL(vItem, onClose, eGrade, iLevel, eType);
    }
}
