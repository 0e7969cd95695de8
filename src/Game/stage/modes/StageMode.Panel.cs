namespace Orvane.Game;

// What the panel over the stage shows. All that only some modes have is hidden when a mode is asked.
internal abstract partial class StageMode
{
    /// <summary>Can be interrupted. Where it can't, the pause button's place is taken by the one to give up.</summary>
    public virtual bool Pauses => true;

    /// <summary>Can be played again and again by itself.</summary>
    public virtual bool Repeats => false;

    /// <summary>Buffs and the ancient soul raise the gold and the experience that are earned here.</summary>
    public virtual bool BuffsRaiseGains => false;

    /// <summary>The part of a boss's life that one side can take, of which each player's share is counted. 0 without a count.</summary>
    public virtual float BossPartOfASide => 0;

    /// <summary>As many players as one side has room for, in the list of a mode that has one.</summary>
    public virtual int PlacesOfASide => 0;

    /// <summary>Where potions can be drunk unasked: below which percentage of life, if it is switched on, and the switch's key.</summary>
    public virtual (double Below, bool On, string Key)? AutoPotion => null;

    public virtual FieldPlayerList? ListOf(KQ_GamePanelCtrl vPanel) => null;

    public virtual bool MayPlayItself(KQ_StageDB? vRecord) => true;

    /// <summary>Adds the mode's own part to a new panel.</summary>
    public virtual void ShowBoard(KQ_GamePanelCtrl vPanel) { }

    /// <summary>In every frame while the clock runs, except where it counts down to the next lower grade.</summary>
    public virtual void ShowClock(KQ_GamePanelCtrl vPanel) => vPanel.ShowTime(vPanel.m_vSingleTimer, vPanel.a_fTimer);

    public virtual void ShowGold(Label vLabel, long lTotal, long lSeconds) => Stage.OrNone()?.ResetWealthK(vLabel, lTotal);

    public virtual void OnDrop(KQ_ItemBase vItem) { }

    public virtual void OpenPause(KQ_PlayUI vStage) => vStage.a_vGamePanel.OrNone()?.PresentPause(vStage);

    /// <summary>Writes into a player's entry of the list what the mode counts of him.</summary>
    public virtual void ShowStanding(KQ_FieldPlayerListItemCtrl vEntry, KQ_CharacterCtrl vChar) { }

    /// <summary>In per cent, what a raider has done to what he came for; nothing for all others.</summary>
    public virtual int? ShareOf(KQ_CharacterCtrl vChar) => null;
}
