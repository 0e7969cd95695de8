namespace Orvane.Game;

public partial class KQ_UnitBase
{
    /// <summary>In per cent; only characters have buffs.</summary>
    public virtual float GetBuffOptionRate(KQ_BuffOptionType eOptionType, KQ_StatType eStatType) => 0;
}

public partial class KQ_CharacterCtrl
{
    /// <summary>The buffs picked up in the stage; those that the service keeps are on the record.</summary>
    public KQ_BuffCMD a_vBuffCMD { get; } = new();

    public override float GetBuffOptionRate(KQ_BuffOptionType eOptionType, KQ_StatType eStatType) =>
        a_vBuffCMD.GetBuffOptionRate(eOptionType, eStatType) + (a_vCharacterDB?.a_vBuffCMD.GetBuffOptionRate(eOptionType, eStatType) ?? 0);

    public override void OnUPDATE()
    {
        base.OnUPDATE();
        a_vBuffCMD.UpdateBuffTimer();
    }
}
