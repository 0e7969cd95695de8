using Fail = Orvane.Game.KQ_ResultCtrl.eFailGroups;
using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

/// <summary>
/// Plunder: players attack the core of another side (team Red, the "intruders"), or defend their own (team Blue).
/// </summary>
[ModeOf(KQ_StageType.plunder)]
internal sealed partial class PlunderMode : WarMode
{
    private const byte Intruders = (byte)KQ_TeamType.Red;
    private const byte Defenders = (byte)KQ_TeamType.Blue;

    public override string TitleKey => "text_key_ui_guild_looting";

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.plunder_key;

    public override KQ_ResourceType Price => KQ_ResourceType.Plunder_key;

    public override KQ_BattleScheduleType? ScheduleType => KQ_BattleScheduleType.plunder;

    public override KQ_BattleStatusType Phase =>
        KQ_AccountCtrl.a_eWarState == War ? KQ_BattleStatusType.start : KQ_BattleStatusType.normal;

    public override byte BonusTarget => 4;

    protected override KQ_GuildWarState War => KQ_GuildWarState.Plunder;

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
        base.ShowDefeat(vWindow, vRow);
        vWindow.Hide(vWindow.LevelRow);
        vWindow.Show(Fail.rtr_cant_revival, Fail.rtr_cant_revival_label);
    }

    public override void ShowPause(KQ_ResultCtrl vWindow)
    {
        base.ShowPause(vWindow);
        vWindow.Show(Line.plunder_notice);
    }

    /// <summary>Notes hits that bring points at the end.</summary>
    public void OnHit(KQ_UnitBase vAttacker, KQ_UnitBase vVictim, bool bFatal)
    {
        if (vAttacker.m_btTEAM == Intruders)
            NoteHitByIntruder(vAttacker, vVictim);

        // The guards are in the defenders' team too, but their hits bring no points.
        bool bIsDefendingPlayer = vAttacker.m_btTEAM == Defenders && vAttacker.m_eUnitTYPE == KQ_UnitType.Char;
        bool bHitsPlayer = vVictim.m_eUnitTYPE == KQ_UnitType.Char;
        if (bIsDefendingPlayer && bHitsPlayer)
            Stage.OrNull()?.UpdateIntruder(vVictim.m_lUnitID, IntruderHIT: true, IntruderKILL: bFatal);
    }

    /// <summary>
    /// Intruders get points if they have hit a player or an object, and more if they have hit the core.
    /// </summary>
    private void NoteHitByIntruder(KQ_UnitBase vIntruder, KQ_UnitBase vVictim)
    {
        // Objects have no unit type. One of them is the core, which is the boss of the stage.
        bool bHitsObject = vVictim.m_eUnitTYPE == KQ_UnitType.None;
        bool bHitsPlayer = vVictim.m_eUnitTYPE == KQ_UnitType.Char;
        if (!bHitsPlayer && !bHitsObject)
            return;

        vIntruder.m_isHITOBJ = true;
        bool bHitsCore = bHitsObject && vVictim.IsBossOf(Stage.OrNull()?.a_vStageDB?.a_vStageData);
        if (bHitsCore)
            vIntruder.m_isCrystalHit = true;
    }

    public override bool RevivesAutomatically => Stage.OrNull()?.a_vMainChar.OrNull()?.a_vTeam != Intruders;

    /// <summary>
    /// Counts down until a dead hero is revived or taken out. An intruder has less time than a defender, and is taken
    /// out of the plunder afterwards.
    /// </summary>
    public override float UpdateRevivalCountdown(KQ_ResultCtrl vWindow, KQ_CharacterCtrl vHero)
    {
        if (vHero.a_vTeam > Intruders)
            return vHero.a_fRemainRevivalTime;

        float fMaxSeconds = Plunder.FindValue(KQ_GuildTerritoryBasicType.PlunderRedTeamRevivalSecond) ?? 0;
        if (vHero.a_vTeam == Intruders && fMaxSeconds > 0)
            vHero.a_fRemainRevivalTime = Math.Min(vHero.a_fRemainRevivalTime, fMaxSeconds);

        return base.UpdateRevivalCountdown(vWindow, vHero);
    }

    /// <summary>Leaves the plunder. The town shows its result if the player goes there.</summary>
    public override void Leave(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader, bool bWon, Callback? onLeft)
    {
        if (vLoader.OrNull()?.a_strTargetScene is null or KQ_Constant.m_strSceneTown)
            vWindow.ResetPlunderEnd();

        base.Leave(vWindow, vLoader, bWon, onLeft);
    }

    public override void Exit(KQ_ResultCtrl vWindow) => LeaveDuringFight(vWindow, vLoader: null);

    public override void LeaveDuringFight(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader) =>
        vWindow.CountDownAndThen(new Callback(vWindow, nameof(vWindow.TerritoryOrPlunderExit)));

    protected override bool KeepsSelectedScene(string? strScene) =>
        strScene == KQ_Constant.m_strSceneTown || base.KeepsSelectedScene(strScene);

    protected override void OnRevivalTimeout(KQ_ResultCtrl vWindow, KQ_CharacterCtrl vHero)
    {
        if (vHero.a_vTeam == Intruders)
            vWindow.TerritoryOrPlunderExit();
        else
            base.OnRevivalTimeout(vWindow, vHero);
    }

    /// <summary>
    /// Shows the strengthening stones beside the items of the result window, or in their place if there are no items.
    /// </summary>
    public override void ShowStones(KQ_ResultCtrl vWindow)
    {
        var vGrid = vWindow.m_vItemGrid.OrNull();
        bool bHasFought = vWindow.PlunderBattlePoints > 0;
        if (!bHasFought || vGrid == null)
            return;

        if (vGrid.Items.Count > 0)
        {
            AddStones(vWindow, vWindow.RewardPlace);
            return;
        }

        // The row of stones is wider than the items that this grid usually shows.
        AddStones(vWindow, vGrid.Owner);
        vGrid.Cell = vWindow.m_vWideCellSize;
        vGrid.RepositionNow();
    }
}
