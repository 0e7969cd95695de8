using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

/// <summary>
/// Territory battle: the player fights three waves of monsters with guild members as bots, and wins points for the
/// guild.
/// </summary>
[ModeOf(KQ_StageType.territory)]
internal sealed partial class TerritoryMode : WarMode
{
    public override string TitleKey => "text_key_ui_guild_territory";

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.territory_key;

    public override KQ_ResourceType Price => KQ_ResourceType.Territory_key;

    public override bool KeepsEarlierDrops => true;

    public override byte BonusTarget => 2;

    public override string Home => "ui_scene_guild";

    protected override KQ_GuildWarState War => KQ_GuildWarState.Territory;

    public override KQ_StageDB NewRecord() => new KQ_TerritoryDB();

    public override void UpdateTimer(KQ_GamePanelCtrl vPanel)
    {
        base.UpdateTimer(vPanel);
        vPanel.UpdateTerritoryPlayerPoint();
    }

    public override void ShowVictory(KQ_ResultCtrl vWindow, KQ_StageResult eGrade) => vWindow.Hide(vWindow.LevelRow);

    public override void ShowNextButtons(KQ_ResultCtrl vWindow, KQ_PlayUI vStage, bool bHasNext)
    {
        base.ShowNextButtons(vWindow, vStage, bHasNext);
        vWindow.Write(KQ_ResultCtrl.eFailGroups.btt_go_lobby, "text_key_ui_guild_lobby");
    }

    /// <summary>
    /// Hides the warning about lost rewards, because the player keeps the rewards for the waves that they have won.
    /// </summary>
    public override void ShowDeath(KQ_ResultCtrl vWindow)
    {
        base.ShowDeath(vWindow);
        vWindow.Hide(Line.death_caution, Line.gold, Line.gold_title);
    }

    public override void ShowDefeat(KQ_ResultCtrl vWindow, KQ_StageData vRow)
    {
        base.ShowDefeat(vWindow, vRow);
        vWindow.ShowWavesWon(Stage.OrNull()?.a_iTerritoryStage ?? 0);
    }

    /// <summary>
    /// The death of a boss ends a wave. Gives the player the points for it, and reports them to the service.
    /// </summary>
    public override void OnMonsterKill(KQ_UnitBase vMonster, KQ_SpawnData vSpawn, byte btTeam)
    {
        if (!vMonster.IsBossOf(Play.StageRow))
            return;

        float fWavePoints = KQ_GuildChartDataMgr.m_dicTerritoryBasicDATA.GetValueOrDefault(
            KQ_GuildTerritoryBasicType.OneWaveClearPoint
        );
        Play.a_vMainChar.OrNull()?.AddPoint((long)fWavePoints);

        // This is the number of waves that the player has won.
        Play.a_iTerritoryStage++;

        // AddPoint has already added the points for this wave to the hero's record.
        long lPoints = Account.GetCharacterDB()!.a_lTerritoryPoint;
        Account.Start(Account.DoAPI_GUILD_TERRITORY_WAVE(Play.StageRow!.a_iID, lPoints));
    }

    public override void Exit(KQ_ResultCtrl vWindow) => vWindow.TerritoryOrPlunderExit();

    public override bool ShowsItems(KQ_StageResult eResult) => true;

    public override KQ_ItemGradeType MinHighlightedGrade(KQ_StageData vRow) => KQ_ItemGradeType.ancient;

    /// <summary>Shows the strengthening stones beside the items. They are paid for each wave that was won.</summary>
    public override void ShowStones(KQ_ResultCtrl vWindow)
    {
        long lPoints = Account.GetCharacterDB()?.a_lTerritoryPoint ?? 0;
        long lWavePoints = (long)(Plunder.FindValue(KQ_GuildTerritoryBasicType.OneWaveClearPoint) ?? 0);
        long lWaves = lWavePoints > 0 ? lPoints / lWavePoints : Math.Min(lPoints, 1);
        AddStones(vWindow, vWindow.RewardPlace, iTimes: (int)lWaves);
    }
}
