using static Orvane.Game.KQ_SkillGroup;

namespace Orvane.Game;

/// <summary>
/// Stages between which a tutorial is offered. It begins after the hero has cleared the stage whose ID is that of the
/// row, and is over after they have fought the stage <see cref="a_iCheckID"/>.
/// </summary>
[ChartRow(KQ_ChartType.TutorialGroup)]
public partial class KQ_TutorialGroupData : KQ_ChartData
{
    [Column("btType", DefaultValue = 0)]
    public KQ_TutorialTYPE a_eTYPE { get; private set; } = KQ_TutorialTYPE.Count;

    public int a_iCheckID { get; private set; }

    /// <summary>True if the hero must have cleared the second stage. False if a defeat is enough.</summary>
    public bool a_bCheckSuccess { get; private set; }
}

// Finds out from the player's heroes which tutorials they need.
public partial class KQ_TutorialMGR
{
    /// <summary>The first stage, which new players play before they see the town.</summary>
    public const int IntroStageID = 10100;

    /// <summary>
    /// The finished tutorials that the service has stored. There is a bit for each <see cref="KQ_TutorialTYPE"/>.
    /// </summary>
    public int a_iLearned { get; set; }

    private static IEnumerable<KQ_CharacterDB> Characters => Account.Heroes;

    /// <summary>Returns true if no hero of the account has cleared the first stage.</summary>
    public bool NeedToPlayINTRO() => !Characters.Any(vCharacter => HasCleared(vCharacter, IntroStageID));

    /// <summary>Updates which tutorials may be offered to the player, and saves that if it has changed.</summary>
    public void ResetExecFLAGs()
    {
        var bHasChanged = false;
        for (var eTYPE = KQ_TutorialTYPE.Adventure; eTYPE < KQ_TutorialTYPE.Count; eTYPE++)
        {
            var bIsNeeded = VerifyExecFLAGs(eTYPE);
            bHasChanged |= a_vCanEXEC[(int)eTYPE] != bIsNeeded;
            a_vCanEXEC[(int)eTYPE] = bIsNeeded;
        }

        if (bHasChanged)
            KQ_ResMGR.a_inst.SaveTutorial();
    }

    /// <summary>
    /// Returns true if the player still needs a tutorial. They don't if the service has stored it as finished, or if
    /// one of their heroes has already learned what it teaches.
    /// </summary>
    public bool VerifyExecFLAGs(KQ_TutorialTYPE eTYPE)
    {
        // Each tutorial has a bit of this number.
        var bIsStoredAsFinished = (a_iLearned >> (int)eTYPE & 1) != 0;
        var vStages = m_vGROUPs.ElementAtOrDefault((int)eTYPE);
        return !bIsStoredAsFinished && vStages != null && !Characters.Any(vHero => HasLearned(vHero, eTYPE, vStages));
    }

    /// <summary>
    /// Returns whether a hero has fought the stage that ends a tutorial, or has already done what it teaches.
    /// </summary>
    private static bool HasLearned(KQ_CharacterDB vHero, KQ_TutorialTYPE eTYPE, KQ_TutorialGroupData[] vStages) =>
        vStages.Any(vStage => HasFoughtLastStage(vHero, vStage)) || KnowsAlready(vHero, eTYPE);

    /// <summary>Returns a hero's best result in a stage, or <c>None</c> if they have never fought there.</summary>
    private static KQ_StageResult ResultOf(KQ_CharacterDB vCharacter, int iStageID) =>
        vCharacter.a_dicSTAGEs.GetValueOrDefault(iStageID)?.a_eResult ?? KQ_StageResult.None;

    /// <summary>Returns whether a hero has cleared a stage. These results come first in the enumeration.</summary>
    private static bool HasCleared(KQ_CharacterDB vCharacter, int iStageID) =>
        ResultOf(vCharacter, iStageID) < KQ_StageResult.Count;

    /// <summary>
    /// Returns whether a hero has fought a stage that ends a tutorial, with the result that is required.
    /// </summary>
    private static bool HasFoughtLastStage(KQ_CharacterDB vHero, KQ_TutorialGroupData vStage)
    {
        var bHasFailed = ResultOf(vHero, vStage.a_iCheckID) == KQ_StageResult.Failed;
        return HasCleared(vHero, vStage.a_iCheckID) || (bHasFailed && !vStage.a_bCheckSuccess);
    }

    /// <summary>Returns whether a hero has already done what a tutorial teaches.</summary>
    private static bool KnowsAlready(KQ_CharacterDB vHero, KQ_TutorialTYPE eTYPE) =>
        eTYPE switch
        {
            KQ_TutorialTYPE.Skill => HasHighLevelSKILLs(vHero),
            KQ_TutorialTYPE.Reinforce => HasReinforceITEMs(vHero),
            _ => false,
        };

    private static bool HasReinforceITEMs(KQ_CharacterDB vCharacter) =>
        vCharacter.a_vITEMs.Exists(vItem => vItem.a_lEXP > 0);

    private static bool HasHighLevelSKILLs(KQ_CharacterDB vCharacter) =>
        vCharacter.a_dicSKILLs.Values.Any(IsHighLevelSKILL);

    private static bool IsHighLevelSKILL(KQ_CharSkillBase vSkill) =>
        vSkill.GetSkillGROUP() is (>= TakeDown and <= Linked_Stun) or (>= Passive_Attack and <= Passive_Assistant)
        && vSkill.a_iSkillLevel?.Any(iLevel => iLevel >= 2) == true;
}
