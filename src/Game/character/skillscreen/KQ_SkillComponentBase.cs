namespace Orvane.Game;

/// <summary>A page that shows skills, on the skill screen or elsewhere.</summary>
public class KQ_SkillComponentBase : KQ_SimpleComp
{
    private const int StatsWithNextText = (int)KQ_StatType.Count;

    private static readonly IReadOnlyList<string> Stems = string.Join(
            ' ',
            "AP DP HP AR DR AS CriticalAR CriticalDR MS CriticalAP CriticalDP ElementAP ExtraAP PierceAP BloodAP "
                + "ElementDP ExtraDP PierceDP",
            "BloodDP Recover ExtraHP ExtraMS ExtraAS SS SkillAP SkillDP ReflectAP ReflectDP KnockDownAP DisorderAP "
                + "StunAP KnockDownDP",
            "DisorderDP StunDP PvpAP PvpDP PveAP PveDP maxLvup cooldown"
        )
        .Split(' ');

    /// <summary>Shows and hides the page.</summary>
    public KQ_GameObjCtrl? m_vGameObjectCtrl;

    protected KQ_CharacterDB? m_vMainChar;
    protected KQ_CanLearningMarkCtrl? m_vTotalLearning;

    /// <summary>By stat type, the format of a stat's present value.</summary>
    public static IReadOnlyList<string> a_vCurrentSTATKeys { get; } =
    [.. Stems.Select(strStem => StatKey(strStem, "curr"))];

    /// <summary>By stat type, the format of a stat's value at the next level.</summary>
    public static IReadOnlyList<string> a_vNextSTATKeys { get; } =
    [.. Stems.Select((strStem, i) => StatKey(strStem, i < StatsWithNextText ? "next" : "curr"))];

    public bool a_IsEnable => Owner.Active;

    public static string GetCurrentStatTypePerformance(KQ_StatType eType) =>
        a_vCurrentSTATKeys.ElementAtOrDefault((int)eType) ?? "";

    public static string GetNextStatTypePerformance(KQ_StatType eType) =>
        a_vNextSTATKeys.ElementAtOrDefault((int)eType) ?? "";

    public virtual void InitSkillData(KQ_TopMenuCtrl? vTopmenu) => m_vMainChar = Account.GetCharacterDB();

    /// <summary>The page's tab has been selected.</summary>
    public virtual void ResetComponent() { }

    public virtual void UpdateTotalLearning(KQ_CanLearningMarkCtrl? vCanLearning) => m_vTotalLearning = vCanLearning;

    public virtual void Enable(bool bEnable) => m_vGameObjectCtrl.OrNull()?.EnableObject(bEnable);

    public virtual void OnStrengthenSTATUseGold() { }

    public virtual void OnStrengthenSTATUseOdin() { }

    public virtual void OnAPI_SKILL_UPDATE_FAILED() { }

    public virtual void OnAPI_SKILL_EQUIP_COMPLETE() { }

    public virtual void OnAPI_SKILL_LEARN_COMPLETE() { }

    public virtual void OnAPI_SKILL_STATUP_COMPOLETE() { }

    private static string StatKey(string strStem, string strEnd) => $"text_key_ui_skillstat_{strStem}_{strEnd}";
}
