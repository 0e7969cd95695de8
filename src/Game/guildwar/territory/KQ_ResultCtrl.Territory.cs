using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Game;

// The result window of a territory battle, and code that territory battle and plunder share.
public partial class KQ_ResultCtrl
{
    /// <summary>Size of an item slot in the result of a territory battle.</summary>
    private const float WarSlotSize = 68;

    /// <summary>
    /// Pictures beside the values that normally are [0] experience and [1] gold. In a guild war, they are points.
    /// </summary>
    public Sprite?[]? m_vGainIcons;

    /// <summary>Says after a defeat how many waves the player has won.</summary>
    public Label? m_vWavesWon;

    /// <summary>Small buttons for skills, gear and the shop.</summary>
    public SceneObject? m_vSmallExits;

    /// <summary>Shows the points of a territory battle, and the fame that they bring to the guild.</summary>
    public void ResetPlayerPoint(
        bool bSuccess,
        long lPoint,
        long lPlunderPoint,
        long lBattlePoint,
        KQ_CharacterCtrl? vCharCtrl
    )
    {
        ShowWarGain(eLabelGroups.exp, "text_key_guild_territory_point", "point_territory", lPoint);
        int iWavePoints = WarValue(KQ_GuildTerritoryBasicType.OneWaveClearPoint);
        if (iWavePoints > 0)
            ShowWarGain(eLabelGroups.gold, "text_key_ui_get_merit", "icon_fame", lPoint / iWavePoints);

        ShowStarsAndItemsOfWaves();
        if (bSuccess)
            KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.dominion_win, 1);
    }

    /// <summary>
    /// Reports the result of the battle and leaves the stage. Does nothing while there is no guild war.
    /// </summary>
    public void OnFinishGuildTerritory()
    {
        bool bIsWar = KQ_AccountCtrl.a_eWarState is KQ_GuildWarState.Territory or KQ_GuildWarState.Plunder;
        var vStage = Stage.OrNull();
        if (m_bClosing || !bIsWar || vStage == null)
            return;

        var onReported = CreateEventDelegate(this, nameof(OnRetryGuildTerritory));
        Close(vStage.SubmitEarnings(HasWon, onReported));
    }

    /// <summary>Ends the stage when its result has been reported, and opens the guild screen or the town.</summary>
    public void OnTerritoryOrPlunderExit(KQ_SceneLoader? vSceneLoader)
    {
        var vStage = Stage.OrNull();
        if (vStage == null)
            return;

        vStage.OnFinishSTATE(m_eResult, m_bSuccess);
        KQ_ResMGR.a_inst.a_iCurrentStageID = 0;
        KQ_GameMGR.a_bConsecutivelyFlag = false;
        OnRetryGuildTerritory();
    }

    /// <summary>
    /// Shows a star for each wave that the player has won, and which items these waves have brought.
    /// </summary>
    private void ShowStarsAndItemsOfWaves()
    {
        int iWavesWon = Stage.OrNull()?.a_iTerritoryStage ?? 0;
        bool bIsOver = m_eResult != KQ_StageResult.Pause;
        Hide(LevelRow);
        SetPartsActive(bIsOver, m_vRankDecoBack);
        if (bIsOver)
            ShowStars(iWavesWon);

        if (m_vItemGrid.OrNull() is { } vGrid)
            ShowItemsOfWaves(vGrid, iWavesWon);
    }

    private static void ShowItemsOfWaves(Grid vGrid, int iWavesWon)
    {
        ShrinkItemSlots(vGrid);

        // Without a stage, nobody knows how many waves the player has won.
        if (Stage.OrNull() != null)
            MarkAndAnnounceItems(vGrid, iWavesWon);
    }

    private void ShowStars(int iWavesWon)
    {
        eSuccessGroups? eStars = iWavesWon switch
        {
            1 => eSuccessGroups.notbad,
            2 => eSuccessGroups.good,
            3 => eSuccessGroups.perfect,
            _ => null,
        };
        if (eStars != null)
            Show(eStars.Value);
    }

    /// <summary>
    /// Makes the slots smaller than usual, so that five items fit beside the strengthening stones.
    /// </summary>
    private static void ShrinkItemSlots(Grid vGrid)
    {
        const int Gap = 5;

        vGrid.Cell = vGrid.Cell with { X = WarSlotSize + Gap };
        foreach (var vSlot in vGrid.Items)
            vSlot.Get<Widget>().OrNull()?.Size = new(WarSlotSize);

        vGrid.RepositionNow();
    }

    /// <summary>Marks the items that the player has missed. After a victory, announces rare gear in the chat.</summary>
    private static void MarkAndAnnounceItems(Grid vGrid, int iWavesWon)
    {
        bool bWonAllWaves = iWavesWon == (int)KQ_TerritoryStepType.clear;
        foreach (var (iItemIndex, vSlotObject) in vGrid.Items.Index())
        {
            var vSlot = vSlotObject.Get<KQ_ItemCtrl>().OrNull();
            if (vSlot?.a_vItem is not { } vItem)
                continue;

            MarkIfMissed(vSlot, iWavesWon, iItemIndex);
            if (bWonAllWaves)
                AnnounceItem(vItem);
        }
    }

    /// <summary>Marks the item in a slot as missed if the player has won too few waves for it.</summary>
    private static void MarkIfMissed(KQ_ItemCtrl vSlot, int iWavesWon, int iItemIndex)
    {
        // The first wave brings three items, and each further wave one more.
        int iItemsWon = iWavesWon == 0 ? 0 : iWavesWon + 2;
        bool bIsMissed = iItemIndex >= iItemsWon;

        // OnSubHideObject shows one part of the slot and hides the others. "sub" is the mark for a missed item.
        vSlot.OnSubHideObject(bIsMissed ? KQ_SubHideType.sub : KQ_SubHideType.main);
    }

    private static void AnnounceItem(KQ_ItemBase vItem) =>
        KQ_ChatCtrl.CheckShowoff(
            SHOW_TYPE.Item,
            SHOW_KIND.Grade,
            SHOW_ACTION_TYPE.Territory,
            (int)vItem.a_eGrade,
            vItem
        );

    /// <summary>
    /// Shows after a defeat how many waves the player has won, together with the rewards for them. To make room, small
    /// buttons take the place of the usual ones and of the advice.
    /// </summary>
    internal void ShowWavesWon(int iWaves)
    {
        ResetFormatKEY(m_vWavesWon, iWaves == 0 ? "text_key_ui_explore_fail" : $"text_key_ui_territory_stage{iWaves}");
        Write(eFailGroups.btt_go_lobby, "text_key_ui_guild_lobby");
        Hide(eFailGroups.fail, eFailGroups.btt_go_skill, eFailGroups.btt_go_shop, eFailGroups.btt_go_inven);
        Show(m_vWavesWon, m_vSmallExits, eLabelGroups.reward_label, eLabelGroups.gold_title);
    }

    /// <summary>Shows points of a guild war in place of the experience or the gold.</summary>
    /// <param name="eValue">The label to use: that of the experience or that of the gold.</param>
    private void ShowWarGain(eLabelGroups eValue, string strTitleKEY, string strIcon, long lValue)
    {
        bool bReplacesExperience = eValue == eLabelGroups.exp;
        var vTitle = GetLabels(bReplacesExperience ? eLabelGroups.exp_title : eLabelGroups.gold_title).OrNull();
        ResetLocalizeKEY(vTitle?.Owner.Get<LocalizedLabel>(), strTitleKEY);
        vTitle?.Colour = m_vGoldExpLabelFinishColor;
        m_vGainIcons.At(bReplacesExperience ? 0 : 1).OrNull()?.SpriteName = strIcon;
        ResetWealth(GetLabels(eValue), lValue);
    }
}
