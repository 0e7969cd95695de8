namespace Orvane.Game;

// The detail panel and the popups that open from it. Each is closed by the callback that it was given.
public abstract partial class CostumeScreen
{
    /// <summary>Oldest first. Message boxes are not among them.</summary>
    private readonly List<SceneObject> m_vPopupStack = [];

    public virtual void CostumeSelectNotify(KQ_CostumeItem? vItem)
    {
        if (vItem != null)
            ShowDetail(Push<KQ_CostumeDetailInfoCtrl>(KQ_CostumeDetailInfoCtrl.Template), vItem);
    }

    /// <summary>
    /// For the worn slots, which stay in reach beside the detail panel: an open one changes to that costume.
    /// </summary>
    public void CostumeSlotDetailInfo(KQ_CostumeItem? vItem)
    {
        if (PopupOf<KQ_CostumeDetailInfoCtrl>() is { } vPanel)
            ShowDetail(vPanel, vItem);
        else
            CostumeSelectNotify(vItem);
    }

    public void CostumeDetailInfoClose(SceneObject? vOBJ)
    {
        // A lock or a use that the panel has changed decides what the sell mode lists.
        if (Pop(vOBJ) && SellBar is { } vBar)
        {
            ResetGridOffset(KQ_CostumeSortType.Ascending);
            vBar.UpdateInfo([.. m_vTicked]);
        }
    }

    public override void CostumeModifyResponse(KQ_CostumeItem? vItem, KQ_CostumeModifyType eType)
    {
        if (vItem != null && OpenUpgrade<KQ_CostumeModifyCtrl>(KQ_CostumeModifyCtrl.Template) is { } vPopup)
            vPopup.ResetCTRL(Wearer, vItem, eType, CreateEventDelegate(this, nameof(CostumeModifyClose), vPopup.Owner));
    }

    public override void CostumeModifyRollbackResponse()
    {
        var vPopup = PopupOf<KQ_CostumeModifyCtrl>();
        CostumeModifyClose(vPopup?.Owner);
        Sounds.Play("ui_equip");
        if (vPopup != null)
            CostumeModifyResponse(PopupOf<KQ_CostumeDetailInfoCtrl>()?.a_vITEM, vPopup.eModifyType);
    }

    public override void CostumeModifyClose(SceneObject? vOBJ)
    {
        Pop(vOBJ);
        RedrawCostumes();
    }

    public override void OpenCostumeReinforceUI(KQ_CostumeItem? vItem, SceneObject? vParent)
    {
        if (vItem != null && OpenUpgrade<KQ_CostumeReinforceCtrl>(KQ_CostumeReinforceCtrl.Template) is { } vPopup)
        {
            vPopup.ResetCTRL(
                Wearer,
                vItem,
                CreateEventDelegate(this, nameof(CloseCostumeReinforceUI), vPopup.Owner, vParent, false, null)
            );
        }
    }

    public override void CloseCostumeReinforceUI(
        SceneObject? vOBJ,
        SceneObject? vParent,
        bool bClose,
        KQ_CostumeItem? vBefore
    )
    {
        Pop(bClose ? vOBJ : null);
        RedrawCostumes();
        if (vBefore != null && CostumeOf(vParent) is { } vItem)
            ShowUpgradeResult(vItem, vBefore.a_eGrade, vBefore.a_iUpgrade, KQ_CostumeRemodelingType.Reinforce);
    }

    public override void OpenCostumeAdvencementUI(KQ_CostumeItem? vItem, SceneObject? vParent)
    {
        if (vItem != null && OpenUpgrade<KQ_CostumeAdvancementCtrl>(KQ_CostumeAdvancementCtrl.Template) is { } vPopup)
        {
            vPopup.ResetCTRL(
                vItem,
                CreateEventDelegate(this, nameof(CloseCostumeAdvancementUI), false, vPopup.Owner, vParent)
            );
        }
    }

    public override void CloseCostumeAdvancementUI(bool bUsed, SceneObject? vOBJ, SceneObject? vParent)
    {
        Pop(vOBJ);
        RedrawCostumes();
        if (bUsed && CostumeOf(vParent) is { } vItem)
            ShowUpgradeResult(vItem, vItem.a_eGrade - 1, KQ_CostumeItem.MaxLevel, KQ_CostumeRemodelingType.Advancement);
    }

    public override void CloseCostumeAdvancementResultUI(SceneObject? vOBJ) => Pop(vOBJ);

    /// <summary>Ends the sell mode too.</summary>
    protected void CloseCostumePopups()
    {
        if (SellBar != null)
            ShowCostumeButtons(true);

        while (m_vPopupStack.Count > 0)
            Pop(m_vPopupStack[^1]);
    }

    /// <summary>After a reload a popup closes whose costume is gone, or is no longer what the popup says.</summary>
    private void FollowPopups()
    {
        if (
            PopupOf<KQ_CostumeDetailInfoCtrl>()?.a_vITEM is { } vShown
            && WearerDB?.a_vCOSTUMEITEMs.Contains(vShown) == false
        )
        {
            CloseCostumePopups();
        }

        Pop(m_vPopupStack.Find(vOBJ => vOBJ.OrNull()?.Find<CostumeUpgradeCtrl>() is { IsOutdated: true }));
    }

    protected T? PopupOf<T>()
        where T : Component =>
        m_vPopupStack.Select(vOBJ => vOBJ.OrNull()?.Get<T>()).FirstOrDefault(vCtrl => vCtrl != null);

    protected T? Push<T>(string strPath)
        where T : Component
    {
        var vCtrl = AddPopup<T>(strPath).OrNull();
        if (vCtrl != null)
            m_vPopupStack.Add(vCtrl.Owner);

        return vCtrl;
    }

    protected bool Pop(SceneObject? vOBJ)
    {
        bool bOwn = vOBJ != null && m_vPopupStack.Remove(vOBJ);
        if (bOwn)
            DestroyUI(vOBJ);

        return bOwn;
    }

    private static KQ_CostumeItem? CostumeOf(SceneObject? vPanel) =>
        vPanel.OrNull()?.Get<KQ_CostumeDetailInfoCtrl>()?.a_vITEM;

    private void ShowDetail(KQ_CostumeDetailInfoCtrl? vPanel, KQ_CostumeItem? vItem) =>
        vPanel?.ResetCTRL(Wearer, vItem, CreateEventDelegate(this, nameof(CostumeDetailInfoClose), vPanel.Owner));

    private T? OpenUpgrade<T>(string strPath)
        where T : Component
    {
        ShowWearerSheet(false);
        return Push<T>(strPath);
    }

    private void ShowUpgradeResult(
        KQ_CostumeItem vItem,
        KQ_ItemGradeType eGrade,
        int iLevel,
        KQ_CostumeRemodelingType eType
    )
    {
        var vPopup = Push<KQ_CostumeRemodelingResultCtrl>(KQ_CostumeRemodelingResultCtrl.Template);
        vPopup?.ResetCTRL(
            vItem,
            CreateEventDelegate(this, nameof(CloseCostumeAdvancementResultUI), vPopup.Owner),
            eGrade,
            iLevel,
            eType
        );
    }
}
