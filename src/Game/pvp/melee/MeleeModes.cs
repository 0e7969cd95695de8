using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

/// <summary>Base class of melee and free fight: each player fights against all others.</summary>
internal abstract partial class RoundMode : StageMode
{
    public override IMAGE_TYPE? Icon => IMAGE_TYPE.melee_stage;

    public override bool RecordsClears => false;

    public override KQ_ContentsMoveNPCType EntranceNpc => KQ_ContentsMoveNPCType.arena;

    public override bool IsFreeForAll => true;

    public override bool ShowsStars => false;

    public override bool OffersRetryAfterVictory => true;

    public override bool RevivesAutomatically => true;

    public override void ShowDefeat(KQ_ResultCtrl vWindow, KQ_StageData vRow) { }

    public override void LeaveDuringFight(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader) =>
        vWindow.CountDownAndThen(new Callback(vWindow, nameof(vWindow.NotMissionStageExit)));

    public override void LeaveForShop(KQ_ResultCtrl vWindow, KQ_SceneLoader vShop) { }
}

/// <summary>
/// Melee: the arena is open to everybody between two free fights. Players fight for practice and earn nothing.
/// </summary>
[ModeOf(KQ_StageType.melee)]
internal sealed partial class MeleeMode : RoundMode
{
    public override string TitleKey => "text_key_ui_melee_field";

    public override KQ_StageDB NewRecord() => new KQ_MeleeDB();

    /// <summary>Players who watch can neither attack nor be attacked.</summary>
    public override bool AreEnemies(KQ_UnitBase vUnit, KQ_UnitBase vOther) =>
        !vUnit.IsWatching && !vOther.IsWatching && base.AreEnemies(vUnit, vOther);

    /// <summary>A dead hero is revived by the stage, without the result window.</summary>
    public override bool HasRevivalCountdown => false;

    public override void ShowDeath(KQ_ResultCtrl vWindow) => vWindow.ShowMelee("text_key_melee_fallen");

    public override void ShowPause(KQ_ResultCtrl vWindow) => vWindow.ShowMelee("text_key_melee_paused");

    public override void Leave(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader, bool bWon, Callback? onLeft) =>
        LeaveAtOnce(vWindow, vLoader);

    /// <summary>Leaves the melee. A player who fights has to wait for a countdown.</summary>
    public override void Exit(KQ_ResultCtrl vWindow)
    {
        if (Stage.OrNull()?.a_vMainChar.OrNull()?.IsWatching == true)
            base.Exit(vWindow);
        else
            LeaveDuringFight(vWindow, vLoader: null);
    }
}

/// <summary>Free fight: up to eight players collect points for hits and kills until the time is over.</summary>
[ModeOf(KQ_StageType.freefight)]
internal sealed partial class FreeFightMode : RoundMode
{
    public override int MaxPlayersPerTeam => 8;

    public override KQ_StageDB NewRecord() => new KQ_FreeFight();

    public override FieldPlayerList? FindPlayerList(KQ_GamePanelCtrl vPanel) => vPanel.m_vFreeFightPlayerListCtrl;

    public override void UpdateTimer(KQ_GamePanelCtrl vPanel) => vPanel.CountDownFreeFight();

    public override void ShowPlayerScore(KQ_FieldPlayerListItemCtrl vEntry, KQ_CharacterCtrl vChar) =>
        vEntry.ShowGrade(vChar);

    public override void ShowDeath(KQ_ResultCtrl vWindow)
    {
        base.ShowDeath(vWindow);
        vWindow.Write(Line.death_caution, "text_key_ui_melee_death");
        vWindow.ShowFreeFight("text_key_ui_melee_death_explain", bDeath: true);
    }

    public override void ShowPause(KQ_ResultCtrl vWindow) =>
        vWindow.ShowFreeFight("text_key_ui_melee_result_notice", bDeath: false);

    /// <summary>
    /// Leaves the free fight. While it is running, asks first whether the player wants to give up. After it, claims the
    /// reward first.
    /// </summary>
    public override void Exit(KQ_ResultCtrl vWindow)
    {
        // Without a connection, the player can't go on fighting, so there is nothing to ask.
        bool bIsRunning = KQ_AccountCtrl.a_eFreeFightStatus == KQ_FreeFightStatusType.start;
        bool bCanGoOn = bIsRunning && KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady();
        if (bCanGoOn)
        {
            // SaveCheckResource leaves the running fight. The null stands for the town.
            var onGiveUp = new Callback(vWindow, nameof(vWindow.SaveCheckResource), [null]);
            vWindow.AskToQuit("text_key_ui_melee_exit_warning", onGiveUp);
            return;
        }

        var onLeaveStage = new Callback(vWindow, nameof(vWindow.NotMissionStageExit));
        vWindow.Start(vWindow.OnFreefightExit(onLeaveStage));
    }
}
