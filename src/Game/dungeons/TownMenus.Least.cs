namespace Orvane.Game;

// What the town asks of the dungeons' menus. A class stays abstract until its menu and template are built.

/// <summary>The menu of the daily dungeon.</summary>
public abstract class KQ_DayDungeonCtrl : KQ_SimpleComp
{
    public abstract void Init(Callback? onClose);

    public abstract void OnButtonClose();

    public abstract void Tutorial_startDaily();
}

/// <summary>The menu of the raids.</summary>
public abstract class KQ_RaidPrepareCtrl : KQ_SimpleComp
{
    public abstract void ResetScreen(Callback? onClose);

    public abstract void DoCloseRaidPrepare();
}

/// <summary>The menu of the tower.</summary>
public abstract class KQ_KayaPrepareCtrl : KQ_SimpleComp
{
    public abstract void Init();

    public abstract void OnClickExit();
}

/// <summary>The menu of the trials.</summary>
public abstract class KQ_SubjugatePrepareCtrl : KQ_SimpleComp
{
    public abstract void ResetSubjugatePrepare(Callback? onClose);

    public abstract void CloseSuppressionPrepare();

    public abstract void ResetStartButton();

    public abstract void ResetBossMonsterAppear();
}
