namespace Orvane.Game;

/// <summary>Base of the pages that show skills, such as those of the skill screen.</summary>
public class KQ_SkillComponentBase : KQ_SimpleComp
{
    // Stat types from here on have no text for the next level. They use the text for the current level.
    private const int StatsWithNextText = (int)KQ_StatType.Count;

    // Parts of the text keys, by KQ_StatType.
    private static readonly IReadOnlyList<string> StatNames = string.Join(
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

    /// <summary>The player's selected hero.</summary>
    protected KQ_CharacterDB? m_vMainChar;

    /// <summary>The mark on the tab, which is shown if the page has a skill to learn or level up.</summary>
    protected KQ_CanLearningMarkCtrl? m_vTotalLearning;

    /// <summary>Text keys for the current value of a stat, by <see cref="KQ_StatType"/>.</summary>
    public static IReadOnlyList<string> a_vCurrentSTATKeys { get; } =
    [.. StatNames.Select(strName => CreateStatKey(strName, "curr"))];

    /// <summary>Text keys for the value of a stat at the next level, by <see cref="KQ_StatType"/>.</summary>
    public static IReadOnlyList<string> a_vNextSTATKeys { get; } =
    [.. StatNames.Select((strName, i) => CreateStatKey(strName, i < StatsWithNextText ? "next" : "curr"))];

    public bool a_IsEnable => Owner.Active;

    public static string GetCurrentStatTypePerformance(KQ_StatType eType) =>
        a_vCurrentSTATKeys.ElementAtOrDefault((int)eType) ?? "";

    public static string GetNextStatTypePerformance(KQ_StatType eType) =>
        a_vNextSTATKeys.ElementAtOrDefault((int)eType) ?? "";

    /// <summary>Reads the skills of the selected hero. Called when the screen opens or the account is loaded.</summary>
    public virtual void InitSkillData(KQ_TopMenuCtrl? vTopmenu) => m_vMainChar = Account.GetCharacterDB();

    /// <summary>Called when the player opens the page.</summary>
    public virtual void ResetComponent() { }

    /// <summary>Updates the mark on the tab of the page.</summary>
    public virtual void UpdateTotalLearning(KQ_CanLearningMarkCtrl? vCanLearning) => m_vTotalLearning = vCanLearning;

    public virtual void Enable(bool bEnable) => m_vGameObjectCtrl.OrNull()?.EnableObject(bEnable);

    public virtual void OnStrengthenSTATUseGold() { }

    public virtual void OnStrengthenSTATUseOdin() { }

    public virtual void OnAPI_SKILL_UPDATE_FAILED() { }

    public virtual void OnAPI_SKILL_EQUIP_COMPLETE() { }

    public virtual void OnAPI_SKILL_LEARN_COMPLETE() { }

    public virtual void OnAPI_SKILL_STATUP_COMPOLETE() { }

    private static string CreateStatKey(string strName, string strSuffix) =>
        $"text_key_ui_skillstat_{strName}_{strSuffix}";
}
