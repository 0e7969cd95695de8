using static Orvane.Game.KQ_SkillGroup;

namespace Orvane.Game;

/// <summary>A row that says which stage closes a tutorial.</summary>
[ChartRow(KQ_ChartType.TutorialGroup)]
public partial class KQ_TutorialGroupData : KQ_ChartData
{
    [Column("btType", DefaultValue = 0)]
    public KQ_TutorialTYPE a_eTYPE { get; private set; } = KQ_TutorialTYPE.Count;

    public int a_iCheckID { get; private set; }

    /// <summary>The stage must be cleared; otherwise having failed it is enough.</summary>
    public bool a_bCheckSuccess { get; private set; }
}

// What the characters of the loaded account say about the tutorials.
public partial class KQ_TutorialMGR
{
    public const int IntroStageID = 10100;

    /// <summary>A bit for each <see cref="KQ_TutorialTYPE"/> that the service has seen finished.</summary>
    public int a_iLearned { get; set; }

    private static IEnumerable<KQ_CharacterDB> Characters => Account.Heroes;

    public bool NeedToPlayINTRO() =>
        !Characters.Any(vCharacter => ResultOf(vCharacter, IntroStageID) < KQ_StageResult.Count);

    /// <summary>
    /// Offers the tutorials that no character of this account is past, wherever it has come so far, and no others.
    /// </summary>
    public void ResetExecFLAGs()
    {
        var bChanged = false;
        for (var eTYPE = KQ_TutorialTYPE.Adventure; eTYPE < KQ_TutorialTYPE.Count; eTYPE++)
        {
            var bDue = VerifyExecFLAGs(eTYPE);
            bChanged |= a_vCanEXEC[(int)eTYPE] != bDue;
            a_vCanEXEC[(int)eTYPE] = bDue;
        }

        if (bChanged)
            KQ_ResMGR.a_inst.SaveTutorial();
    }

    public bool VerifyExecFLAGs(KQ_TutorialTYPE eTYPE)
    {
        return (a_iLearned >> (int)eTYPE & 1) == 0
            && m_vGROUPs.ElementAtOrDefault((int)eTYPE) is { } vGroups
            && !Characters.Any(vCharacter =>
                vGroups.Any(vRow => IsPast(vCharacter, vRow)) || HasFoundOut(vCharacter, eTYPE)
            );
    }

    private static KQ_StageResult ResultOf(KQ_CharacterDB vCharacter, int iStageID) =>
        vCharacter.a_dicSTAGEs.GetValueOrDefault(iStageID)?.a_eResult ?? KQ_StageResult.None;

    private static bool IsPast(KQ_CharacterDB vCharacter, KQ_TutorialGroupData vRow) =>
        ResultOf(vCharacter, vRow.a_iCheckID) is var eResult
        && (eResult < KQ_StageResult.Count || (eResult == KQ_StageResult.Failed && !vRow.a_bCheckSuccess));

    private static bool HasFoundOut(KQ_CharacterDB vCharacter, KQ_TutorialTYPE eTYPE) =>
        eTYPE switch
        {
            KQ_TutorialTYPE.Skill => HasHighLevelSKILLs(vCharacter),
            KQ_TutorialTYPE.Reinforce => HasReinforceITEMs(vCharacter),
            KQ_TutorialTYPE.Guild => Account.a_vGuildPersonalInfo.a_iGuildNo > 0,

            // These lessons may wait for some hours or for room in the bag, and he need not.
            KQ_TutorialTYPE.Raid => HasBeenAt(vCharacter, KQ_StageType.raid),
            KQ_TutorialTYPE.Suppression => HasBeenAt(vCharacter, KQ_StageType.subjugate),
            KQ_TutorialTYPE.Battlefield => HasBeenAt(vCharacter, KQ_StageType.battlefield),
            _ => false,
        };

    private static bool HasBeenAt(KQ_CharacterDB vCharacter, KQ_StageType ePlace) =>
        vCharacter.a_dicSTAGEs.Values.Any(vStage =>
            vStage.a_vStageData?.a_eType == ePlace && vStage.a_eResult != KQ_StageResult.None
        );

    private static bool HasReinforceITEMs(KQ_CharacterDB vCharacter) =>
        vCharacter.a_vITEMs.Exists(vItem => vItem.a_lEXP > 0);

    private static bool HasHighLevelSKILLs(KQ_CharacterDB vCharacter) =>
        vCharacter.a_dicSKILLs.Values.Any(IsHighLevelSKILL);

    private static bool IsHighLevelSKILL(KQ_CharSkillBase vSkill) =>
        vSkill.GetSkillGROUP() is (>= TakeDown and <= Linked_Stun) or (>= Passive_Attack and <= Passive_Assistant)
        && vSkill.a_iSkillLevel?.Any(iLevel => iLevel >= 2) == true;
}
