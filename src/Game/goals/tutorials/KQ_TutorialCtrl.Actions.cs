namespace Orvane.Game;

// What the spots do for the player. The template says which spot does what.
public partial class KQ_TutorialCtrl
{
    private const int FirstNpcID = 20000;
    private const int ArenaStageID = 10010100;
    private const float LongestWalk = 15;

    /// <summary>By slot: the scrap that the smith lends.</summary>
    private static readonly IReadOnlyList<int> m_vTutorialItemIDs = [400110, 401004, 410004];

    [Needed]
    public KQ_SceneLoader m_vSceneLoader = null!;

    /// <summary>Shows the lent scrap in place of the bag.</summary>
    [Needed]
    public KQ_ItemCtrl m_vMaterialCTRL = null!;

    private KQ_CharSkillBase? m_vSelectSkill;

    private static KQ_InventoryUI? Inventory => CurrentScreen as KQ_InventoryUI;

    /// <summary>Presses the screen's own button under the hole.</summary>
    public void Press(TutorialSpot vSpot) =>
        vSpot.Found.FirstOrDefault().OrNull()?.Owner.Find<Button>().OrNull()?.OnClick();

    public void GoTo(string strScene) => KQ_ResMGR.a_inst.LoadScene(strScene);

    /// <summary>
    /// Walks to the step's person in town. Input is off until the tutorial goes on there, or for a long walk's time.
    /// </summary>
    public void MoveTo()
    {
        if (Step?.a_iNpcID is not >= FirstNpcID || CurrentScreen is not KQ_SquareUI vTown)
            return;

        vTown.Start(Walk(vTown, this));
        vTown.MoveToNPC((KQ_ContentsMoveNPCType)(Step.a_iNpcID - FirstNpcID));
    }

    public void PointAtStage(int iStageID)
    {
        if (
            (CurrentScreen as KQ_StageUI).OrNull()?.GetCurrentStageCtrl(iStageID).OrNull()?.Owner.Get<Widget>() is
            { } vNode
        )
        {
            a_vSpot.OrNull()?.Found.Add(vNode);
        }
    }

    public void DoStartStage() =>
        CurrentScreen?.StartWithInputLocked(
            Account.DoAPI_STAGE_START(
                KQ_ResMGR.a_inst.a_iCurrentStageID,
                false,
                false,
                false,
                0,
                0,
                0,
                0,
                true,
                CreateEventDelegate(this, nameof(OnAPIComplete))
            )
        );

    public void OnAPIComplete() => GoOnInto(KQ_ResMGR.a_inst.a_iCurrentStageID);

    public void OnCloakSlot() => Inventory.OrNull()?.OnCloakSlotDetail();

    public void OnGrowCloak()
    {
        Inventory.OrNull()?.OnGrowCloak();
        OnNEXT();
    }

    public void PickMaterial()
    {
        Inventory.OrNull()?.OnActiveItemScrollView(false);
        m_vMaterialCTRL.a_eUIType = KQ_EventUIType.growlist;
        var vScrap = KQ_ItemData.GetItemData(m_vTutorialItemIDs.ElementAtOrDefault(Account.a_btSlotIndex));
        m_vMaterialCTRL.ResetITEM(KQ_ItemBase.CreateItem<KQ_GearItem>(vScrap), KQ_InventoryIconType.small, false);
    }

    public void OnMaterialChoice()
    {
        m_vMaterialCTRL.OnItemClick();
        OnNEXT();
    }

    public void StartGrowCloak()
    {
        Inventory.OrNull()?.OnActiveItemScrollView(true);
        Inventory.OrNull()?.OnTutorialItemGrow();
        OnNEXT();
    }

    public void DoSkillUp()
    {
        if (m_vSelectSkill != null)
            Account.Start(Account.DoAPI_SKILL_STATUP(m_vSelectSkill, 0, KQ_AccountCtrl.PayGold, true));

        m_bTreated = true;
        OnNEXT();
    }

    public void DoLordOfElemental()
    {
        OnNEXT();
        Scenes.Find<KQ_DayDungeonCtrl>().OrNull()?.Tutorial_startDaily();
    }

    /// <summary>
    /// Makes the player's own double the opponent of the next match, which the menu then starts in its tutorial form.
    /// </summary>
    public void SetTutorialArena()
    {
        if (
            Scenes.Find<KQ_ArenaPrepareSubCtrl>() is not { } vMenu
            || Account.GetCharacterDB() is not { } vHero
            || vHero.GetStageDB(ArenaStageID)?.a_vStageData?.a_vStageBotData is not [_, var vPlace, ..]
        )
        {
            return;
        }

        (vMenu.IsTutorial, vMenu.a_vTutorialEnd) = (true, CreateEventDelegate(this, nameof(OnNEXT)));
        var vSkills = vHero.a_dicSKILLs.Values.Where(vSkill =>
            vHero.IsEquippedSkills(vSkill)
            || vSkill.GetSkillGROUP()
                is KQ_SkillGroup.Basic
                    or (>= KQ_SkillGroup.Passive_Attack and <= KQ_SkillGroup.Passive_Assistant)
        );
        KQ_ResMGR.a_inst.ClearBOTs();
        KQ_ResMGR.a_inst.AddBOT(
            [.. vHero.a_vGEARs],
            [.. vSkills.Select(KQ_SquareUI.CopyOf)],
            [.. vHero.a_vCOSTUMEITEMs],
            [.. vHero.a_dicAncientForce.Values],
            vHero.a_lEXP,
            vHero.a_eGearSetID,
            (KQ_ClassType)vHero.a_iID,
            Localization.Format("text_key_tutorial_character_bot", Account.a_strNickName),
            vPlace.a_vPosition,
            vPlace.a_vRotation,
            vPlace.a_eRelation,
            vPlace.a_fRange,
            "",
            -1
        );
    }

    /// <summary>Into the ring without the menu's payment.</summary>
    public void DoTutorialArenaStart() => GoOnInto(ArenaStageID);

    private static IEnumerator Walk(KQ_SquareUI vTown, KQ_TutorialCtrl vSender)
    {
        vTown.EnableINPUT(false);
        vTown.a_isMoveTutorial = true;
        for (
            var fEnd = Time.UnscaledNow + LongestWalk;
            Time.UnscaledNow < fEnd && (KQ_TutorialMGR.a_inst.a_vTutorialCTRL ?? vSender) == vSender;

        )
        {
            yield return null;
        }

        vTown.a_isMoveTutorial = false;
        vTown.EnableINPUT(true);
    }

    // In this order, since the overlay would go with the scene before the tutorial counts as done.
    private void GoOnInto(int iStageID)
    {
        OnNEXT();
        if (Account.GetCharacterDB()?.GetStageDB(iStageID)?.a_vStageData is { } vStage)
        {
            KQ_ResMGR.a_inst.a_iCurrentStageID = iStageID;
            CurrentScreen?.EnableINPUT(false);
            m_vSceneLoader.SetTargetStage(vStage);
            m_vSceneLoader.LoadScene();
        }
    }

    private void InitSKILLs()
    {
        if (
            m_eTYPE == KQ_TutorialTYPE.Skill
            && CurrentScreen is KQ_SkillUI vSkills
            && Account.GetCharacterDB()?.GetBySkillGroups(KQ_SkillGroup.Stun) is [{ a_IsLearning: true } vSkill, ..]
        )
        {
            m_vSelectSkill = vSkill;
            vSkills.a_vTutorialINITs.Run();
        }
    }
}
