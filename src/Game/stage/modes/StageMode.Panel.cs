namespace Orvane.Game;

// What the panel over the stage shows. All that only some modes have is hidden when a mode is asked.
internal abstract partial class StageMode
{
    /// <summary>
    /// The part of a boss's life that one side can take, of which each player's share is counted. 0 without a count.
    /// </summary>
    public virtual float TeamShareOfBossHealth => 0;

    /// <summary>As many players as one side has room for, in the list of a mode that has one.</summary>
    public virtual int MaxPlayersPerTeam => 0;

    /// <summary>
    /// Where potions can be drunk unasked: below which percentage of life, if it is switched on, and the switch's key.
    /// </summary>
    public virtual (double Below, bool On, string Key)? AutoPotion => null;

    public virtual FieldPlayerList? FindPlayerList(KQ_GamePanelCtrl vPanel) => null;

    /// <summary>Adds the mode's own part to a new panel.</summary>
    public virtual void SetUpPanel(KQ_GamePanelCtrl vPanel) { }

    /// <summary>In every frame while the clock runs, except where it counts down to the next lower grade.</summary>
    public virtual void UpdateTimer(KQ_GamePanelCtrl vPanel) => vPanel.ShowTime(vPanel.m_vSingleTimer, vPanel.a_fTimer);

    /// <summary>Writes into a player's entry of the list what the mode counts of him.</summary>
    public virtual void ShowPlayerScore(KQ_FieldPlayerListItemCtrl vEntry, KQ_CharacterCtrl vChar) { }
}
