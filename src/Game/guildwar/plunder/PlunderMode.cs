using Fail = Orvane.Game.KQ_ResultCtrl.eFailGroups;
using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

[ModeOf(KQ_StageType.plunder)]
internal sealed partial class PlunderMode : WarMode
{
    private const byte Intruders = (byte)KQ_TeamType.Red;

    public override string TitleKey => "text_key_ui_guild_looting";

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.plunder_key;

    public override KQ_ResourceType Price => KQ_ResourceType.Plunder_key;

    public override KQ_BattleScheduleType? ScheduleType => KQ_BattleScheduleType.plunder;

    public override KQ_BattleStatusType Phase =>
        KQ_AccountCtrl.a_eWarState == Days ? KQ_BattleStatusType.start : KQ_BattleStatusType.normal;

    public override byte BonusTarget => 4;

    protected override KQ_GuildWarState Days => KQ_GuildWarState.Plunder;

    public override KQ_StageDB NewRecord() => new KQ_PlunderDB();

    public override void ShowVictory(KQ_ResultCtrl vWindow, KQ_StageResult eGrade)
    {
        vWindow.Hide(vWindow.LevelRow);
        vWindow.Show(vWindow.m_vSuccessFailTitle.At(0), Line.plunder_score_title, Line.personal_terri_point_title);
    }

    public override void ShowDeath(KQ_ResultCtrl vWindow)
    {
        base.ShowDeath(vWindow);
        vWindow.Hide(Line.death_caution, Line.gold, Line.gold_title, vWindow.LevelRow);
        if (Stage.OrNull()?.a_vMainChar.OrNull()?.a_vTeam == Intruders)
            vWindow.Hide(KQ_ResultCtrl.eDeathGroups.exit);
    }

    public override void ShowDefeat(KQ_ResultCtrl vWindow, KQ_StageData vRow)
    {
        vWindow.Hide(vWindow.LevelRow, Fail.btt_go_skill, Fail.btt_go_shop, Fail.btt_go_inven);
        vWindow.Show(Fail.rtr_cant_revival, Fail.rtr_cant_revival_label);
    }

    public override void ShowPause(KQ_ResultCtrl vWindow)
    {
        base.ShowPause(vWindow);
        vWindow.Show(Line.plunder_notice);
    }

    public void OnBlow(KQ_UnitBase vAttacker, KQ_UnitBase vVictim, bool bFatal)
    {
        if (vAttacker.m_btTEAM == 1 && vVictim.m_eUnitTYPE is KQ_UnitType.None or KQ_UnitType.Char)
        {
            vAttacker.m_isHITOBJ = true;
            vAttacker.m_isCrystalHit |=
                vVictim.m_eUnitTYPE == KQ_UnitType.None && vVictim.IsBossOf(Stage.OrNull()?.a_vStageDB?.a_vStageData);
        }

        // The guards are of team 0 too, but what they do earns nobody anything.
        if (vAttacker is { m_btTEAM: 0, m_eUnitTYPE: KQ_UnitType.Char } && vVictim.m_eUnitTYPE == KQ_UnitType.Char)
            Stage.OrNull()?.UpdateIntruder(vVictim.m_lUnitID, true, bFatal);
    }

    public override bool RevivesAutomatically => Stage.OrNull()?.a_vMainChar.OrNull()?.a_vTeam != Intruders;

    /// <summary>An intruder has less time to rise than a defender, and is led away then.</summary>
    public override float UpdateRevivalCountdown(KQ_ResultCtrl vWindow, KQ_CharacterCtrl vHero)
    {
        if (vHero.a_vTeam > Intruders)
            return vHero.a_fRemainRevivalTime;

        if (
            vHero.a_vTeam == Intruders
            && Plunder.Value(KQ_GuildTerritoryBasicType.PlunderRedTeamRevivalSecond) is > 0 and var fMost
        )
        {
            vHero.a_fRemainRevivalTime = Math.Min(vHero.a_fRemainRevivalTime, fMost);
        }

        return base.UpdateRevivalCountdown(vWindow, vHero);
    }

    public override void Leave(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader, bool bWon, Callback? onLeft)
    {
        if (vLoader.OrNull()?.a_strTargetScene is null or KQ_Constant.m_strSceneTown)
            vWindow.ResetPlunderEnd();

        base.Leave(vWindow, vLoader, bWon, onLeft);
    }

    public override void Exit(KQ_ResultCtrl vWindow) => LeaveDuringFight(vWindow, null);

    public override void LeaveDuringFight(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader) =>
        vWindow.CountDownAndThen(new Callback(vWindow, nameof(vWindow.TerritoryOrPlunderExit)));

    protected override bool LeadsElsewhere(string? strScene) =>
        strScene == KQ_Constant.m_strSceneTown || base.LeadsElsewhere(strScene);

    protected override void OnRevivalTimeout(KQ_ResultCtrl vWindow, KQ_CharacterCtrl vHero)
    {
        if (vHero.a_vTeam == Intruders)
            vWindow.TerritoryOrPlunderExit();
        else
            base.OnRevivalTimeout(vWindow, vHero);
    }

    /// <summary>Beside the items, or in their place where there are none.</summary>
    public override void ShowStones(KQ_ResultCtrl vWindow)
    {
        if (vWindow.PlunderBattlePoints <= 0 || vWindow.m_vItemGrid.OrNull() is not { } vGrid)
            return;

        if (vGrid.Items.Count > 0)
        {
            ShowStones(vWindow, 1, vWindow.RewardPlace);
            return;
        }

        ShowStones(vWindow, 1, vGrid.Owner);
        vGrid.Cell = vWindow.m_vWideCellSize;
        vGrid.RepositionNow();
    }
}
