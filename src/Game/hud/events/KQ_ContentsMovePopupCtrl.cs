namespace Orvane.Game;

/// <summary>The town's list of places to go.</summary>
public class KQ_ContentsMovePopupCtrl : KQ_SimpleComp
{
    /// <summary>Scrolls the rows.</summary>
    public ScrollView? m_vScrollView;

    /// <summary>Holds the rows.</summary>
    public Grid? m_vGrid;

    /// <summary>The kinds of stage, in the order of their rows.</summary>
    public KQ_StageType[] m_ePlaces = [];

    public void Activate()
    {
        foreach (var eType in m_ePlaces)
            CreateItem(eType);

        m_vGrid.OrNone()?.RepositionNow();
        m_vScrollView.OrNone()?.ResetToStart();
    }

    /// <summary>A place that asks for a key is listed only for a player who has one.</summary>
    public void CreateItem(KQ_StageType eType)
    {
        if (m_vGrid.Exists() && (PlaceRow.KeyOf(eType) is not { } eKey || CanPay(eKey)))
        {
            Screen?.AddItem<KQ_ContentsMoveItemCtrl>(KQ_Constant.m_strContentsMoveItemUI, m_vGrid.Owner)
                .OrNone()?.ResetItem(eType);
        }
    }

    private static bool CanPay(KQ_ResourceType eKey) =>
        KQ_ResourceData.GetData(eKey) is { } vRow && Account.GetResources(eKey) >= vRow.a_iCostCount;
}

/// <summary>One of those places.</summary>
public class KQ_ContentsMoveItemCtrl : PlaceRow
{
    /// <summary>In the order of <see cref="KQ_Sprite"/>.</summary>
    public Sprite?[]? m_vSprite;

    /// <summary>In the order of <see cref="KQ_Label"/>.</summary>
    public Label?[]? m_vLabel;

    /// <summary>What each kind of stage brings, by <see cref="KQ_StageType"/>. One that has no picture there shares the first.</summary>
    public SceneObject?[]? m_vRewardIcon;

    private KQ_StageType? m_eStageType;

    public enum KQ_Sprite
    {
        resource_icon,
    }

    public enum KQ_Label
    {
        title,
        resource_count,
        max,
        btn_label,
    }

    public void ResetItem(KQ_StageType eType)
    {
        m_eStageType = eType;
        m_vRewardIcon.ShowOnly(m_vRewardIcon.At((int)eType).Exists() ? (int)eType : 0);
        ResetFormatKEY(GetLabel(KQ_Label.title), KQ_StageData.GetTitleKey(eType));
        ResetBtnLabel(eType);
        ResetContentsKey(eType);
    }

    public override void Redraw()
    {
        if (m_eStageType is { } eType)
            ResetItem(eType);
    }

    public void ResetBtnLabel(KQ_StageType eType) => ShowMove(GetLabel(KQ_Label.btn_label), eType);

    public void ResetContentsKey(KQ_StageType eStage)
    {
        if (KeyOf(eStage) is { } eKey)
            ShowKeys(eKey, m_vSprite.At((int)KQ_Sprite.resource_icon), GetLabel(KQ_Label.resource_count), GetLabel(KQ_Label.max));
    }

    public void OnButtonMove()
    {
        if (Screen is not KQ_SquareUI vTown || m_eStageType is not { } eType)
            return;

        StageMode.Of(eType).Visit(vTown);
        vTown.DestroyUI(vTown.a_vContentsMovePopupCtrl.OrNone()?.Owner);
        vTown.a_vContentsMovePopupCtrl = null;
    }

    private Label? GetLabel(KQ_Label eLabel) => m_vLabel.At((int)eLabel);
}
