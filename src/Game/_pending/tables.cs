namespace Orvane.Game;

// Stand-ins. The owner deletes what collides.

// PENDING(account)
public partial class KQ_AccountCtrl : KQ_Component
{
    public KQ_CharacterDB? GetCharacterDB() => null;
}

// PENDING(records)
public class KQ_UnitBaseDB : KQ_FormulaDB
{
    protected readonly OrderedDictionary<int, KQ_SkillBase> m_dicSERIES_SKILLs = [];
    public virtual int a_iAI => 0;
    public virtual void Init(KQ_UnitBaseData? vData) { }
    public virtual void AddSeriesSKILLs(KQ_SkillBase? vHost, bool bOverwrite) { }
    public virtual int GetElementAP(KQ_ElementType eType) => 0;
    public virtual int GetElementDP(KQ_ElementType eType) => 0;
    public virtual KQ_ItemGroupData? GetDropGroup() => null;
    public virtual int GetDropRate() => 0;
    public virtual float GetReturnRange() => 0;
    public virtual float GetSelectWeight() => 0;
    public virtual long GetDropGold() => 0;
    public virtual long GetDropEXP() => 0;
    public virtual bool CanAttack() => true;
    public virtual bool CanPushed() => true;
    public virtual KQ_SkillBase?[]? GetActiveSKILLs() => null;
    public virtual KQ_SkillBase? FindSKILL(int iID) => null;
    public virtual void ResetSKILLs(int iSetID) { }
    public virtual void ResetSTAGE(int iStageID) { }
}

public partial class KQ_CharacterDB : KQ_UnitBaseDB;
public class KQ_ItemData : KQ_ChartData;
public class KQ_ItemGroupData : KQ_ChartData;
public class KQ_GearItem : KQ_ItemBase;
public class KQ_ItemBase : KQ_FormulaDB
{
    public static T? CreateItem<T>(KQ_ItemData? vData) where T : KQ_ItemBase => null;
}
public enum KQ_AncientResourcesType { bless }

// PENDING(ui): delete this when the engine's Localization is in; it hides that one.
internal static class Localization
{
    public static IReadOnlyList<string> Languages => [];
    public static string Get(string? key) => key ?? "";
    public static string Format(string? key, params object?[] values) => key ?? "";
}
