namespace Orvane.Game;

// What a stage's screen asks, in the order of play.
internal abstract partial class StageMode
{
    protected const string LostRoomKey = "text_key_error_connect_instability";

    [AssetName(typeof(SceneObject))]
    private const string OwnRing = "Prefabs/FX/fx_aura_own";

    /// <summary>One steps into a battle that is under way, unless it is over by then.</summary>
    public virtual bool JoinsRunningBattle => false;

    /// <summary>Companions or an opponent have been chosen before, and this client plays them.</summary>
    public virtual bool BringsBots => false;

    /// <summary>There is no run to report: what is earned counts at once, and is saved on the way.</summary>
    public virtual bool SavesDuringPlay => false;

    /// <summary>There is: one report closes it, and pays what it has brought.</summary>
    public virtual bool ReportsRunAtEnd => false;

    /// <summary>The stage has closed, and its screen only shows how it ended.</summary>
    public virtual bool IsOver => false;

    private SceneObject? m_vOwnRing;

    /// <summary>The stage, for what happens only while there is one.</summary>
    protected KQ_PlayUI Play => Stage!;

    /// <summary>Among heroes who may look like him, the player's own stands in a ring.</summary>
    public virtual void OnHeroMade(KQ_CharacterCtrl vHero)
    {
        if (!HasOtherPlayers && !BringsBots)
            return;

        m_vOwnRing = KQ_ResMGR.a_inst.Instantiate<SceneObject>(OwnRing);
        m_vOwnRing.OrNull()?.SetParent(vHero.Owner);
    }

    /// <summary>The picture is his alone now, and his name stands where the ring would be.</summary>
    public void OnWinnerShown() => m_vOwnRing.OrNull()?.SetActive(false);

    /// <summary>All units and controls are there.</summary>
    public virtual void Open(KQ_GamePanelCtrl vPanel)
    {
        vPanel.ShowTimer(false);
        vPanel.ShowGainResourceLabel(false);
    }

    /// <summary>
    /// Where he starts, and rises again if teams meet. The rows of the stage's bots are the teams' places.
    /// </summary>
    public virtual KQ_StageBotData? FindSpawnPoint(KQ_CharacterCtrl vHero, KQ_StageData vRow) =>
        vRow.a_vStageBotData?.ElementAtOrDefault(vHero.m_btTEAM);

    /// <summary>The player stands in his place for the first time.</summary>
    public virtual void OnHeroPlaced() { }

    /// <summary>
    /// Whoever starts across the field from the first place sees it from there, and not from behind his opponents.
    /// </summary>
    protected void LookFromPlace()
    {
        if (
            Play.a_vMainChar.OrNull() is not { } vHero
            || Play.Row is not { } vRow
            || FindSpawnPoint(vHero, vRow) is not { } vPlace
        )
        {
            return;
        }

        // The stick counts from the camera: without a look at the new one it would turn him round.
        Play.m_vCamera3D.OrNull()?.TurnTo(vRow.a_fCamDIR + vPlace.a_vRotation.Y - vRow.a_vStartROT.Y);
        Play.a_vNetstick.InitDIR(vHero.Owner.Rotation, vPlace.a_vPosition);
    }

    /// <summary>Adds what the others must know of the player.</summary>
    public virtual void FillEnterRecord(CC_ENTER vMSG) { }

    /// <param name="vChar">The one who has introduced himself; none for the player's own words.</param>
    public virtual void OnPlayerEntered(CC_ENTER vMSG, KQ_CharacterCtrl? vChar) { }

    /// <summary>What the players of this mode alone tell each other.</summary>
    public virtual void OnModeRecord(CC_RECORD? vMSG) { }

    /// <summary>He is still there, but not for long.</summary>
    public virtual void OnLeaving(long lUserID) { }

    /// <summary>The room is lost for good.</summary>
    public virtual void OnRoomLost()
    {
        Play.ReShowDisableResultWindow();
        Play.Start(Play.Unconnect());
    }

    /// <summary>A blow has landed, alone as in a room.</summary>
    public virtual void OnHit(KQ_CharacterCtrl? vAttacker, KQ_UnitBase vTarget, int iDamage) { }

    public virtual void OnKill(KQ_CharacterCtrl vAttacker, KQ_CharacterCtrl vDefender) { }

    /// <param name="btTeam">The team that has struck it down.</param>
    public virtual void OnMonsterKill(KQ_UnitBase vMonster, KQ_SpawnData vSpawn, byte btTeam) { }

    /// <summary>Shows what an ally has done to the boss.</summary>
    public virtual void ShowContribution(KQ_UnitBase vAlly, int iDamage) { }

    /// <summary>Does something about players who only stand around.</summary>
    public virtual void UpdateIdlePlayers() { }
}
