namespace Orvane.Game;

/// <summary>Popup in the town that lists the game modes and takes the player to them.</summary>
public class KQ_ContentsMovePopupCtrl : KQ_SimpleComp
{
    public ScrollView? m_vScrollView;

    /// <summary>Parent of the rows.</summary>
    public Grid? m_vGrid;

    /// <summary>Types of stage to list, in display order.</summary>
    public KQ_StageType[] m_ePlaces = [];

    public void Activate()
    {
        foreach (var eType in m_ePlaces)
            CreateItem(eType);

        m_vGrid.OrNull()?.RepositionNow();
        m_vScrollView.OrNull()?.ResetToStart();
    }

    /// <summary>Adds a row, unless the player has too few keys to enter.</summary>
    public void CreateItem(KQ_StageType eType)
    {
        if (!m_vGrid.Exists() || !HasEnoughKeys(eType))
            return;

        var vRow = CurrentScreen?.AddItem<KQ_ContentsMoveItemCtrl>(KQ_Constant.m_strContentsMoveItemUI, m_vGrid.Owner);
        vRow.OrNull()?.ResetItem(eType);
    }

    private static bool HasEnoughKeys(KQ_StageType eType)
    {
        if (ModeRow.DungeonKeyOf(eType) is not { } eKey)
            return true;

        var vKeyRow = KQ_ResourceData.GetData(eKey);
        return vKeyRow != null && Account.GetResources(eKey) >= vKeyRow.a_iCostCount;
    }
}

/// <summary>Row for one game mode. Shows its rewards and how many keys the player has.</summary>
public class KQ_ContentsMoveItemCtrl : ModeRow
{
    /// <summary>The index is a <see cref="KQ_Sprite"/>.</summary>
    public Sprite?[]? m_vSprite;

    /// <summary>The index is a <see cref="KQ_Label"/>.</summary>
    public Label?[]? m_vLabel;

    /// <summary>Reward pictures by <see cref="KQ_StageType"/>. Types without a picture use the first one.</summary>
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
        var bHasPicture = m_vRewardIcon.At((int)eType).Exists();
        m_vRewardIcon.ShowOnly(bHasPicture ? (int)eType : 0);
        ResetFormatKEY(GetLabel(KQ_Label.title), KQ_StageData.GetTitleKey(eType));
        ResetBtnLabel(eType);
        ResetContentsKey(eType);
    }

    public override void Redraw()
    {
        if (m_eStageType is { } eType)
            ResetItem(eType);
    }

    public void ResetBtnLabel(KQ_StageType eType) =>
        ShowMoveCaption(GetLabel(KQ_Label.btn_label), StageMode.Get(eType).ScheduleType);

    public void ResetContentsKey(KQ_StageType eStage)
    {
        if (DungeonKeyOf(eStage) is not { } eKey)
            return;

        var vIcon = m_vSprite.At((int)KQ_Sprite.resource_icon);
        ShowDungeonKeys(eKey, vIcon, GetLabel(KQ_Label.resource_count), GetLabel(KQ_Label.max));
    }

    /// <summary>Makes the character run to the NPC of this game mode, and closes the popup.</summary>
    public void OnButtonMove()
    {
        if (Town is not { } vTown || m_eStageType is not { } eType)
            return;

        StageMode.Get(eType).Visit(vTown);
        vTown.DestroyUI(vTown.a_vContentsMovePopupCtrl?.Owner);
        vTown.a_vContentsMovePopupCtrl = null;
    }

    private Label? GetLabel(KQ_Label eLabel) => m_vLabel.At((int)eLabel);
}
