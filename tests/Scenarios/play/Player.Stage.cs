using System.Runtime.CompilerServices;

namespace Orvane.Scenarios;

public partial class Player
{
    /// <summary>Frame time of simulated fights, in seconds. 30 frames per second halve the cost of a test.</summary>
    public const float FightFrameSeconds = 1f / 30;

    public KQ_PlayUI Stage => InGame(() => (KQ_PlayUI)KQ_UIBase.a_vCurrentUI!);

    /// <summary>The player's hero in the current stage.</summary>
    public KQ_CharacterCtrl HeroInStage => Stage.a_vMainChar!;

    /// <summary>True while the screen of a stage is open, also before and after the fight.</summary>
    public bool IsInStage => InGame(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI);

    /// <summary>Factor for all damage in the current stage. Fury raises it when a fight takes long.</summary>
    public float DamageFactor => Stage.a_fDR;

    /// <summary>The player's hero with its level, items, and earnings of the current stage.</summary>
    public KQ_CharacterDB HeroRecord => Account.GetCharacterDB()!;

    /// <summary>True while a pause, death or result window is open.</summary>
    public bool HasResultWindow =>
        InGame(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI stage && stage.a_vResultUI.Exists());

    /// <summary>True while the result window after a victory is open.</summary>
    public bool HasWonStage =>
        InGame(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI stage && stage.a_vResultUI.OrNull() is { HasWon: true });

    /// <summary>Turns off automatic play, so that the hero stands still.</summary>
    public Player StopAutoPlay()
    {
        Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        return this;
    }

    /// <summary>
    /// Waits like <see cref="TestClient.WaitFor"/>, but with the longer frames of simulated fights, which take half the
    /// time.
    /// </summary>
    public void WaitInFight(
        Func<bool> condition,
        float seconds = 20,
        [CallerArgumentExpression(nameof(condition))] string what = ""
    ) => WaitFor(condition, (int)(seconds / FightFrameSeconds), FightFrameSeconds, what);

    /// <summary>Pays for the stage as the world map does, and returns at the first playable frame.</summary>
    public Player EnterStage(int stageID)
    {
        Client.MakeCurrent();
        var door = new SceneObject("door");
        var gate = door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>(), a_iStageID = stageID });
        var before = KQ_UIBase.a_vCurrentUI;
        var enter = new Callback(gate, nameof(gate.LoadScene));
        Run(Account.DoAPI_STAGE_START(stageID, onFinish: enter), FramesToAScene);
        WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true } stage && stage != before,
            FramesToAScene
        );
        return this;
    }

    /// <summary>Enters a stage without paying for it. Returns at the first playable frame.</summary>
    public Player EnterStageForFree(int stageId)
    {
        var door = InGame(() => new SceneObject("door"));
        var gate = door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>(), a_iStageID = stageId });
        return EnterStageBy(stageId, gate.LoadScene);
    }

    /// <summary>Waits until a stage has loaded.</summary>
    public Player WaitForStage()
    {
        WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, FramesToAScene);
        return this;
    }

    /// <summary>Waits for the first message of the first stage, which explains how to move.</summary>
    public Player WaitForMovementTutorial()
    {
        WaitForText(InGame(() => Localization.Get("text_key_message_move_title")), FramesToAScene);
        return this;
    }

    /// <summary>Waits until the player can control the hero and pause the stage.</summary>
    public Player WaitForFight()
    {
        WaitFor(() => CanTap("pause"));
        return this;
    }

    /// <summary>Opens the pause window with its button.</summary>
    public Player PauseStage()
    {
        WaitAndTap("pause");
        WaitFor(() => CanTap("resume"));
        return this;
    }

    /// <summary>Suspends the game, as the computer does when it falls asleep.</summary>
    public void SuspendComputer() => Client.SetPaused(true);

    /// <summary>Lets the game continue after <see cref="SuspendComputer"/>.</summary>
    public void ResumeComputer() => Client.SetPaused(false);

    /// <summary>Lets the player's hero die. In a stage with a room, use <see cref="DieInRoom"/> instead.</summary>
    public void Die() => HeroInStage.SetHP(0);

    /// <summary>Ends the fight with a victory, as the death of the last enemy does.</summary>
    public void WinStage() => Stage.Start(Stage.ExitMission(vAction: null, vHost: null));

    /// <summary>Waits until the game has left the stage and shows another screen.</summary>
    public Player WaitUntilOutOfStage()
    {
        WaitFor(() => KQ_UIBase.a_vCurrentUI is not (null or KQ_PlayUI), FramesToAScene);
        return this;
    }

    /// <summary>
    /// Turns on automatic play, even if the settings panel would not allow it, and waits until the condition is true.
    /// Without a condition, waits for the result window.
    /// </summary>
    public Player Fight(Func<bool>? until = null, float seconds = 400)
    {
        Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        return Watch(until, seconds);
    }

    /// <summary>
    /// Reports a hit by this player's hero to the room, with any damage. In stages without a room, use
    /// <see cref="Fight"/> instead.
    /// </summary>
    public void ReportHit(KQ_UnitBase target, int damage)
    {
        target.SendCS_DEFEND_REQ(
            KQ_DefendAction.Damage,
            (byte)KQ_UnitType.Char,
            AllowHits(damage),
            damage,
            btTeam: 1,
            DamageType: null,
            DamageValue: null,
            fFreeFightAttackRate: 0,
            bSendNOW: false
        );
    }

    /// <summary>Reports a hit to the room whose damage is the target's full health.</summary>
    public void ReportKill(KQ_UnitBase target) => ReportHit(target, target.a_iMaxHP);

    /// <summary>
    /// Makes the room accept hits with this damage from the player, and returns the player's account ID.
    /// </summary>
    public long AllowHits(int damage)
    {
        long id = Account.a_lSerialNO;
        Faults.UncheckedHits[(id, damage)] = true;
        return id;
    }

    /// <summary>Sends the result from the open result window, and returns when the next scene has loaded.</summary>
    public Player LeaveStage()
    {
        var stage = Stage;
        stage.a_vResultUI!.OnFinishStage(
            stage.Owner.Add(new KQ_SceneLoader { a_strTargetScene = "ui_scene_character" })
        );
        WaitFor(() => !stage.Exists() && !KQ_ResMGR.a_inst.a_bIsSwitching, FramesToAScene);
        return this;
    }

    private Player Watch(Func<bool>? until, float seconds)
    {
        WaitFor(
            () => until?.Invoke() ?? Stage.a_vResultUI.Exists(),
            (int)(seconds / FightFrameSeconds),
            FightFrameSeconds,
            what: "the end of the fight"
        );
        return this;
    }
}
