namespace Orvane.Game;

// What unit records tell the current screen of their earnings; only a stage listens.
public partial class KQ_UIBase
{
    public virtual void OnRewardGold(KQ_UnitBaseDB vUnitDB, long lAmount) { }
    public virtual void OnRewardEXP(KQ_UnitBaseDB vUnitDB, long lAmount) { }
    public virtual void OnAddGold(KQ_UnitBaseDB vUnitDB, long lAmount) { }
    public virtual void OnAddEXP(KQ_UnitBaseDB vUnitDB, long lAmount) { }
    public virtual void OnBoostGold(KQ_UnitBaseDB vUnitDB, long lAmount) { }
    public virtual void OnBoostEXP(KQ_UnitBaseDB vUnitDB, long lAmount) { }
    public virtual void OnEventGold(KQ_UnitBaseDB vUnitDB, long lAmount) { }
    public virtual void OnEventEXP(KQ_UnitBaseDB vUnitDB, long lAmount) { }
    public virtual void OnAddPoint(KQ_UnitBaseDB vUnitDB, long lAmount) { }
    public virtual void OnAddPlunderPoint(KQ_UnitBaseDB vUnitDB, long lAmount) { }
    public virtual void OnAddBattlePoint(KQ_UnitBaseDB vUnitDB, long lAmount) { }
    public virtual void OnAddDropITEM(KQ_UnitBaseDB vUnitDB, KQ_ItemBase? vItem) { }
}
