namespace Orvane.Game;

// Starts the tutorial that the player needs next.
public partial class KQ_TutorialMGR
{
    [AssetName(typeof(SceneObject))]
    private const string Overlay = "Prefabs/UI/Common/ui_tutorial_base";

    // Index of the last step, if all steps are shown.
    private const int ToTheEnd = -1;

    public KQ_TutorialCtrl? a_vTutorialCTRL => m_vTutorialCTRL.OrNull();

    /// <summary>
    /// Returns true if the player's next action costs nothing, because the running tutorial asks for it.
    /// </summary>
    public bool IsFreeInTutorial(KQ_TutorialTYPE eTYPE) => a_vTutorialCTRL?.Treats(eTYPE) == true;

    private static KQ_CharacterDB? Current => Account.GetCharacterDB();

    /// <summary>
    /// Called when a screen has opened. Shows those steps of the next tutorial that belong to this screen. If there are
    /// none, sends the player to the town.
    /// </summary>
    public void BeginTutorial()
    {
        var eTYPE = FindAvailableTutorial();
        if (eTYPE == KQ_TutorialTYPE.Count)
            return;

        if (FindSteps(eTYPE) is { } vSteps)
            ResetTutorial(eTYPE, vSteps.a_iINDEX, vSteps.a_iPAUSE);
        else
            ResetTutorial(KQ_TutorialTYPE.Count, iINDEX: 0, ToTheEnd);
    }

    /// <summary>
    /// Called by the menu that a tutorial explains. Shows all steps after those that belong to the screen itself.
    /// </summary>
    public void ContinueTutorial(KQ_TutorialTYPE eTYPE)
    {
        if (CanEXEC(Current, eTYPE) && FindSteps(eTYPE) is { } vSteps)
            ResetTutorial(eTYPE, iINDEX: vSteps.a_iPAUSE + 1, iPAUSE: ToTheEnd);
    }

    /// <summary>Starts a tutorial at a step. <c>Count</c> only sends the player to the town.</summary>
    public void ResetTutorial(KQ_TutorialTYPE eTYPE, int iINDEX, int iPAUSE)
    {
        m_vTutorialCTRL = CurrentScreen?.AddPopup<KQ_TutorialCtrl>(Overlay);
        m_vTutorialCTRL
            .OrNull()
            ?.ResetTutorialCtrl(eTYPE, m_vDATA.ElementAtOrDefault((int)eTYPE) ?? [], iINDEX, iPAUSE);
    }

    /// <summary>Returns the next tutorial that the player needs, or <c>Count</c> if there is none.</summary>
    public KQ_TutorialTYPE FindAvailableTutorial() =>
        Enum.GetValues<KQ_TutorialTYPE>()
            .FirstOrDefault(eTYPE => CanEXEC(Current, eTYPE), defaultValue: KQ_TutorialTYPE.Count);

    /// <summary>Returns whether a tutorial can be shown to a hero now.</summary>
    public bool CanEXEC(KQ_CharacterDB? vDB, KQ_TutorialTYPE eTYPE) =>
        vDB != null && a_vCanEXEC.ElementAtOrDefault((int)eTYPE) && IsAvailableTutorial(vDB, eTYPE);

    /// <summary>Marks a tutorial as finished, so that it is not offered again.</summary>
    public void FinishTutorial(KQ_TutorialTYPE eTYPE)
    {
        a_vCanEXEC[(int)eTYPE] = false;
        KQ_ResMGR.a_inst.SaveTutorial();
    }

    /// <summary>Returns which steps of a tutorial belong to the current screen, or null if there are none.</summary>
    private static KQ_TutorialUIData? FindSteps(KQ_TutorialTYPE eTYPE) =>
        CurrentScreen.Exists() ? KQ_TutorialUIData.GetData(CurrentScreen.a_eUITYPE, eTYPE) : null;

    /// <summary>
    /// Returns whether a hero has come far enough for a tutorial, and can do what it asks for. If the player knows that
    /// already, the tutorial is marked as finished.
    /// </summary>
    private bool IsAvailableTutorial(KQ_CharacterDB vCharDB, KQ_TutorialTYPE eTYPE)
    {
        // Tutorials without a stage in the table are never shown.
        var vStages = m_vGROUPs[(int)eTYPE];
        if (vStages == null)
            return false;

        // The tutorial about items levels up the hero's cape.
        if (eTYPE == KQ_TutorialTYPE.Reinforce)
        {
            var vCape = vCharDB.GetGearItem(KQ_EquipPart.cape);
            if (vCape == null || !Growth.CanGrow(vCape))
                return false;
        }

        var bIsKnown = Characters.Any(vHero => KnowsAlready(vHero, eTYPE));
        if (bIsKnown)
        {
            // Remember this, because the player may later sell the item that shows it.
            FinishTutorial(eTYPE);
            return false;
        }

        // A player who opens the screen of a tutorial early gets it at once. Otherwise, it begins when the hero has
        // cleared the stage that leads to it.
        return IsOnScreenOf(eTYPE) || vStages.Any(vStage => HasCleared(vCharDB, vStage.a_iID));
    }

    /// <summary>Returns whether the player is on the screen that a tutorial explains.</summary>
    private static bool IsOnScreenOf(KQ_TutorialTYPE eTYPE)
    {
        var eScreen = CurrentScreen?.a_eUITYPE;
        return eTYPE switch
        {
            KQ_TutorialTYPE.Reinforce => eScreen == KQ_UITYPE.InvenUI,
            KQ_TutorialTYPE.Skill => eScreen == KQ_UITYPE.SkillUI && KQ_UIBase.a_bHasNewSKILL,
            _ => false,
        };
    }
}
