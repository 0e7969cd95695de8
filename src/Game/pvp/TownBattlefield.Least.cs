namespace Orvane.Game;

/// <summary>What the town asks of the battlefield's menu, which stays abstract until it and its template are built.</summary>
public abstract class KQ_BattlefieldPrepareCtrl : KQ_SimpleComp
{
    public abstract void ResetBattlefieldPrepare();

    public abstract void CloseBattlefieldPrepare();
}
