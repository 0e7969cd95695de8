namespace Orvane.Game;

// Starts the tutorial that the player needs next.
public partial class KQ_TutorialMGR
{
    [AssetName(typeof(SceneObject))]
    private const string Overlay = "Prefabs/UI/Common/ui_tutorial_base";

    // Index of the last step, if all steps are shown.
    private const int ToTheEnd = -1;

    // The tutorials that were available when a message last sent the player to the town.
    private readonly HashSet<KQ_TutorialTYPE> m_vAnnounced = [];

    /// <summary>True if a tutorial has led the player from the town to the current screen, where it goes on.</summary>
    public bool a_bHasLedFromTown { get; set; }

    public KQ_TutorialCtrl? a_vTutorialCTRL => m_vTutorialCTRL.OrNull();

    /// <summary>
    /// Returns true if the player's next action costs nothing, because the running tutorial asks for it.
    /// </summary>
    public bool IsFreeInTutorial(KQ_TutorialTYPE eTYPE) => a_vTutorialCTRL?.Treats(eTYPE) == true;

    private static KQ_CharacterDB? Current => Account.GetCharacterDB();

    /// <summary>All tutorials that can start now, in the order in which they are offered.</summary>
    private IEnumerable<KQ_TutorialTYPE> AvailableTutorials =>
        Enum.GetValues<KQ_TutorialTYPE>().Where(eTYPE => !IsPlaceClosed(eTYPE) && CanEXEC(Current, eTYPE));

    /// <summary>
    /// Called when a screen has opened. Starts the next tutorial, if it has steps for this screen. If it begins in the
    /// town, a message tells the player about it once, and they can go on here.
    /// </summary>
    public void BeginTutorial()
    {
        if (!CurrentScreen.Exists())
            return;

        var eTYPE = FindAvailableTutorial();
        var vSteps = KQ_TutorialUIData.GetData(CurrentScreen.a_eUITYPE, eTYPE);
        if (vSteps != null)
        {
            ResetTutorial(eTYPE, vSteps.a_iINDEX, vSteps.a_iPAUSE);
            return;
        }

        // The player has come here on their own, so the end of a tutorial must not open the map.
        a_bHasLedFromTown = false;

        var bHasNews = !m_vAnnounced.IsSupersetOf(AvailableTutorials);
        if (bHasNews)
        {
            m_vAnnounced.UnionWith(AvailableTutorials);
            CurrentScreen.SimpleMessageBox(Localization.Get("text_key_tutorial_town"));
        }
    }

    /// <summary>
    /// Called by a window to which a tutorial has led the player. Continues after the last step that was shown on the
    /// screen itself.
    /// </summary>
    public void ContinueTutorial(KQ_TutorialTYPE eTYPE)
    {
        if (!CurrentScreen.Exists() || !CanEXEC(Current, eTYPE))
            return;

        var vSteps = KQ_TutorialUIData.GetData(CurrentScreen.a_eUITYPE, eTYPE);
        if (vSteps != null)
            ResetTutorial(eTYPE, iINDEX: vSteps.a_iPAUSE + 1, iPAUSE: ToTheEnd);
    }

    /// <summary>
    /// Called at the end of a tutorial. If it has led the player to this screen, opens the map, where the next stage
    /// waits. Players who have opened the screen themselves stay. Returns true if the map opens.
    /// </summary>
    public bool ReturnToMap()
    {
        if (!a_bHasLedFromTown)
            return false;

        a_bHasLedFromTown = false;
        KQ_ResMGR.a_inst.LoadScene(KQ_Constant.m_strSceneStage);
        return true;
    }

    /// <summary>Starts a tutorial at a step.</summary>
    public void ResetTutorial(KQ_TutorialTYPE eTYPE, int iINDEX, int iPAUSE)
    {
        CurrentScreen?.HideNotices();
        m_vTutorialCTRL = CurrentScreen?.AddPopup<KQ_TutorialCtrl>(Overlay);
        m_vTutorialCTRL
            .OrNull()
            ?.ResetTutorialCtrl(eTYPE, m_vDATA.ElementAtOrDefault((int)eTYPE) ?? [], iINDEX, iPAUSE);
    }

    /// <summary>Returns the next tutorial that can start now, or <c>Count</c> if there is none.</summary>
    public KQ_TutorialTYPE FindAvailableTutorial() => AvailableTutorials.FirstOrDefault(KQ_TutorialTYPE.Count);

    /// <summary>Returns whether a tutorial can be shown to a hero now.</summary>
    public bool CanEXEC(KQ_CharacterDB? vDB, KQ_TutorialTYPE eTYPE) =>
        vDB != null && a_vCanEXEC.ElementAtOrDefault((int)eTYPE) && IsAvailableTutorial(vDB, eTYPE);

    /// <summary>Marks a tutorial as finished, so that it is not offered again.</summary>
    public void FinishTutorial(KQ_TutorialTYPE eTYPE)
    {
        a_vCanEXEC[(int)eTYPE] = false;
        KQ_ResMGR.a_inst.SaveTutorial();
    }

    /// <summary>
    /// Returns true if a tutorial leads to a place that is closed now. It then waits until the player is in the town
    /// while that place is open. A tutorial that is already running goes on.
    /// </summary>
    private static bool IsPlaceClosed(KQ_TutorialTYPE eTYPE)
    {
        var ePlace = eTYPE switch
        {
            KQ_TutorialTYPE.Suppression => KQ_StageType.subjugate,
            KQ_TutorialTYPE.Battlefield => KQ_StageType.battlefield,
            _ => KQ_StageType.mission,
        };
        return KQ_LinkResourceData.ScheduleWhileClosed(ePlace) != null;
    }

    /// <summary>
    /// Returns whether a hero has come far enough for a tutorial, and can do what it asks for. If the player knows that
    /// already, the tutorial is marked as finished.
    /// </summary>
    private bool IsAvailableTutorial(KQ_CharacterDB vCharDB, KQ_TutorialTYPE eTYPE)
    {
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

        // These tutorials lead to stages that cannot be started with a full bag. The player could not make room,
        // because the bag cannot be opened during a tutorial.
        var bNeedsRoom = eTYPE is KQ_TutorialTYPE.Adventure or KQ_TutorialTYPE.Suppression or KQ_TutorialTYPE.Raid;
        if (bNeedsRoom && vCharDB.IsFullInventory())
            return false;

        if (Characters.Any(vHero => KnowsAlready(vHero, eTYPE)))
        {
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
