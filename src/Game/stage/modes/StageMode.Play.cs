namespace Orvane.Game;

// What the screen of a stage asks, in the order of play.
internal abstract partial class StageMode
{
    protected const string LostRoomKey = "text_key_error_connect_instability";

    [AssetName(typeof(SceneObject))]
    private const string OwnRing = "Prefabs/FX/fx_aura_own";

    /// <summary>True if players enter a fight that has already begun.</summary>
    public virtual bool JoinsRunningBattle => false;

    /// <summary>
    /// True if the player has chosen companions or an opponent before the stage, which this client plays as bots.
    /// </summary>
    public virtual bool BringsBots => false;

    /// <summary>
    /// True if everything that the player earns counts at once and is saved during play. Such a stage has no run that
    /// is reported at the end.
    /// </summary>
    public virtual bool SavesDuringPlay => false;

    /// <summary>True if the stage is a run that is reported to the service once, at its end.</summary>
    public virtual bool ReportsRunAtEnd => false;

    /// <summary>True if the stage has closed, and its screen only shows the result.</summary>
    public virtual bool IsOver => false;

    // Ring on the ground around the player's hero.
    private SceneObject? m_vOwnRing;

    /// <summary>Screen of the stage. Use it only in a mode that is being played.</summary>
    protected KQ_PlayUI Play => Stage!;

    /// <summary>
    /// Called when the player's hero has been created. Adds a ring on the ground if other heroes could look the same.
    /// </summary>
    public virtual void OnHeroMade(KQ_CharacterCtrl vHero)
    {
        if (!HasOtherPlayers && !BringsBots)
            return;

        m_vOwnRing = KQ_ResMGR.a_inst.Instantiate<SceneObject>(OwnRing);
        m_vOwnRing.OrNull()?.SetParent(vHero.Owner);
    }

    /// <summary>
    /// Called when the camera shows the winner alone. Hides the ring, because the hero's name appears there.
    /// </summary>
    public void OnWinnerShown() => m_vOwnRing.OrNull()?.SetActive(false);

    /// <summary>Called when the stage is complete: all units and controls exist.</summary>
    public virtual void Open(KQ_GamePanelCtrl vPanel)
    {
        vPanel.ShowTimer(false);
        vPanel.ShowGainResourceLabel(false);
    }

    /// <summary>
    /// Returns the place where the hero starts, or null. In modes with teams, the hero also returns there after a
    /// death. The stage's bot table lists the places, one for each team.
    /// </summary>
    public virtual KQ_StageBotData? FindSpawnPoint(KQ_CharacterCtrl vHero, KQ_StageData vRow) =>
        vRow.a_vStageBotData?.ElementAtOrDefault(vHero.m_btTEAM);

    /// <summary>Called when the room has given the hero a place for the first time.</summary>
    public virtual void OnHeroPlaced() { }

    /// <summary>
    /// Turns the camera in the direction in which the hero's team starts. Without this, a team that starts on the
    /// opposite side would look at the fight from behind its opponents.
    /// </summary>
    protected void LookFromPlace()
    {
        if (Play.a_vMainChar.OrNull() is not { } vHero || Play.StageRow is not { } vRow)
            return;

        if (FindSpawnPoint(vHero, vRow) is not { } vPlace)
            return;

        // The table has the directions of hero and camera for one team. The other team often looks the opposite way.
        // Then its camera must also turn by 180 degrees.
        var fTurnOfTeam = vPlace.a_vRotation.Y - vRow.a_vStartROT.Y;
        var fCameraDirection = vRow.a_fCamDIR + fTurnOfTeam;
        Play.m_vCamera3D.OrNull()?.TurnTo(fCameraDirection);

        // The direction of the stick is relative to the camera at this place. Without this, the hero would turn with
        // the camera.
        Play.a_vNetstick.InitDIR(vHero.Owner.Rotation, vPlace.a_vPosition);
    }

    /// <summary>
    /// Adds what the other players have to know to the message with which the player introduces themselves.
    /// </summary>
    public virtual void FillEnterRecord(CC_ENTER vMSG) { }

    /// <summary>Called when a player has introduced themselves.</summary>
    /// <param name="vMSG">The message.</param>
    /// <param name="vChar">Hero of that player, or null if it is the local player's own message.</param>
    public virtual void OnPlayerEntered(CC_ENTER vMSG, KQ_CharacterCtrl? vChar) { }

    /// <summary>Called when another client sends a message that only this mode uses.</summary>
    public virtual void OnModeRecord(CC_RECORD? vMSG) { }

    /// <summary>
    /// Called when a player has left the room or lost the connection. Their hero is removed soon after.
    /// </summary>
    public virtual void OnLeaving(long lUserID) { }

    /// <summary>Called when the connection to the room is lost for good.</summary>
    public virtual void OnRoomLost()
    {
        Play.ReShowDisableResultWindow();
        Play.Start(Play.Unconnect());
    }

    /// <summary>Called when a hit has done damage, with and without a room.</summary>
    public virtual void OnHit(KQ_CharacterCtrl? vAttacker, KQ_UnitBase vTarget, int iDamage) { }

    /// <summary>Called when a hero has killed another hero.</summary>
    public virtual void OnKill(KQ_CharacterCtrl vAttacker, KQ_CharacterCtrl vDefender) { }

    /// <summary>Called when a monster has died.</summary>
    /// <param name="btTeam">Team that has killed it.</param>
    public virtual void OnMonsterKill(KQ_UnitBase vMonster, KQ_SpawnData vSpawn, byte btTeam) { }

    /// <summary>Shows how much damage an ally has done to the boss.</summary>
    public virtual void ShowContribution(KQ_UnitBase vAlly, int iDamage) { }

    /// <summary>Called in every frame. Modes can remove players here who only stand around.</summary>
    public virtual void UpdateIdlePlayers() { }
}
