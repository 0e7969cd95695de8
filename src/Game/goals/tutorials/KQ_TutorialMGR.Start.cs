namespace Orvane.Game;

// Which tutorial is due on this screen, and at which of its steps.
public partial class KQ_TutorialMGR
{
    [AssetName(typeof(SceneObject))]
    private const string Overlay = "Prefabs/UI/Common/ui_tutorial_base";

    public KQ_TutorialCtrl? a_vTutorialCTRL => m_vTutorialCTRL.OrNull();

    /// <summary>
    /// Whether a teacher pays for what his lesson will have the player do. Its price is 0 until then.
    /// </summary>
    public bool IsFreeInTutorial(KQ_TutorialTYPE eTYPE) => a_vTutorialCTRL?.Treats(eTYPE) == true;

    private KQ_TutorialTYPE m_eAnnounced = KQ_TutorialTYPE.Count;

    private static KQ_CharacterDB? Current => Account.GetCharacterDB();

    /// <summary>
    /// For a screen that has started. Of a tutorial that begins in the town the player only hears once, since he has
    /// come here for something else.
    /// </summary>
    public void BeginTutorial()
    {
        if (!CurrentScreen.Exists() || FindAvailableTutorial() is not (< KQ_TutorialTYPE.Count and var eTYPE))
            return;

        if (KQ_TutorialUIData.GetData(CurrentScreen.a_eUITYPE, eTYPE) is { } vRow)
        {
            ResetTutorial(eTYPE, vRow.a_iINDEX, vRow.a_iPAUSE);
        }
        else if (m_eAnnounced != eTYPE)
        {
            m_eAnnounced = eTYPE;
            CurrentScreen.SimpleMessageBox(Localization.Get("text_key_tutorial_town"));
        }
    }

    /// <summary>For the window that a tutorial has led to: runs the steps behind this screen's pause.</summary>
    public void ContinueTutorial(KQ_TutorialTYPE eTYPE)
    {
        if (
            CurrentScreen.Exists()
            && CanEXEC(Current, eTYPE)
            && KQ_TutorialUIData.GetData(CurrentScreen.a_eUITYPE, eTYPE) is { } vRow
        )
        {
            ResetTutorial(eTYPE, vRow.a_iPAUSE + 1, -1);
        }
    }

    public void ResetTutorial(KQ_TutorialTYPE eTYPE, int iINDEX, int iPAUSE)
    {
        CurrentScreen?.HideNotices();
        m_vTutorialCTRL = CurrentScreen?.AddPopup<KQ_TutorialCtrl>(Overlay);
        m_vTutorialCTRL
            .OrNull()
            ?.ResetTutorialCtrl(eTYPE, m_vDATA.ElementAtOrDefault((int)eTYPE) ?? [], iINDEX, iPAUSE);
    }

    public KQ_TutorialTYPE FindAvailableTutorial()
    {
        var eTYPE = KQ_TutorialTYPE.Adventure;
        while (eTYPE < KQ_TutorialTYPE.Count && (IsClosed(eTYPE) || !CanEXEC(Current, eTYPE)))
            eTYPE++;

        return eTYPE;
    }

    public bool CanEXEC(KQ_CharacterDB? vDB, KQ_TutorialTYPE eTYPE) =>
        vDB != null && a_vCanEXEC.ElementAtOrDefault((int)eTYPE) && IsAvailableTutorial(vDB, eTYPE);

    /// <summary>It is not offered again in this run of the game.</summary>
    public void FinishTutorial(KQ_TutorialTYPE eTYPE)
    {
        a_vCanEXEC[(int)eTYPE] = false;
        KQ_ResMGR.a_inst.SaveTutorial();
    }

    /// <summary>
    /// The lesson of a place with hours waits until it is open: for whoever has just signed in, until he comes back to
    /// the town, since he does not know the hours before. One that has begun goes on.
    /// </summary>
    private static bool IsClosed(KQ_TutorialTYPE eTYPE) =>
        KQ_LinkResourceData.ScheduleWhileClosed(
            eTYPE switch
            {
                KQ_TutorialTYPE.Suppression => KQ_StageType.subjugate,
                KQ_TutorialTYPE.Battlefield => KQ_StageType.battlefield,
                _ => KQ_StageType.mission,
            }
        ) != null;

    private bool IsAvailableTutorial(KQ_CharacterDB vCharDB, KQ_TutorialTYPE eTYPE)
    {
        if (
            m_vGROUPs[(int)eTYPE] is not { } vGroups
            || (
                eTYPE == KQ_TutorialTYPE.Reinforce
                && (vCharDB.GetGearItem(KQ_EquipPart.cape) is not { } vCape || !Growth.CanGrow(vCape))
            )
        )
        {
            return false;
        }

        // A full bag refuses a run for gear, to which these lead, and while they run the player can't get at the bag to
        // make room.
        if (
            vCharDB.IsFullInventory()
            && eTYPE is (KQ_TutorialTYPE.Adventure or KQ_TutorialTYPE.Suppression or KQ_TutorialTYPE.Raid)
        )
        {
            return false;
        }

        if (Characters.Any(vCharacter => HasFoundOut(vCharacter, eTYPE)))
        {
            FinishTutorial(eTYPE);
            return false;
        }

        // A player who has found the screen by himself is shown round at once.
        return (eTYPE, CurrentScreen?.a_eUITYPE, KQ_UIBase.a_bHasNewSKILL)
                is
                    (KQ_TutorialTYPE.Reinforce, KQ_UITYPE.InvenUI, _)
                    or
                    (KQ_TutorialTYPE.Skill, KQ_UITYPE.SkillUI, true)
            || vGroups.Any(vRow => ResultOf(vCharDB, vRow.a_iID) < KQ_StageResult.Count);
    }
}
