namespace Orvane.Game;

// What the in-game display shows. Everything that only some modes have is hidden before these methods are called.
internal abstract partial class StageMode
{
    /// <summary>
    /// Share of a boss's health that one team can take away. The players' shares of the damage are calculated from it.
    /// 0 if the mode does not count them.
    /// </summary>
    public virtual float TeamShareOfBossHealth => 0;

    /// <summary>Greatest number of players in a team, or 0 if the mode has no player list.</summary>
    public virtual int MaxPlayersPerTeam => 0;

    /// <summary>
    /// Settings for automatic potions, or null if the mode has none: the health in percent below which they are used,
    /// whether they are switched on, and the key under which the switch is saved.
    /// </summary>
    public virtual (double Below, bool On, string Key)? AutoPotion => null;

    /// <summary>Returns the player list of this mode, or null if it has none.</summary>
    public virtual FieldPlayerList? FindPlayerList(KQ_GamePanelCtrl vPanel) => null;

    /// <summary>Adds the parts of the mode to a new in-game display.</summary>
    public virtual void SetUpPanel(KQ_GamePanelCtrl vPanel) { }

    /// <summary>
    /// Called in every frame to show the time. Not called in stages that count down to the next lower grade.
    /// </summary>
    public virtual void UpdateTimer(KQ_GamePanelCtrl vPanel) => vPanel.ShowTime(vPanel.m_vSingleTimer, vPanel.a_fTimer);

    /// <summary>Shows the values that this mode counts in a player's entry of the player list.</summary>
    public virtual void ShowPlayerScore(KQ_FieldPlayerListItemCtrl vEntry, KQ_CharacterCtrl vChar) { }
}
