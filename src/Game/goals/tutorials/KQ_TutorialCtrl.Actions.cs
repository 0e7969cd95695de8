namespace Orvane.Game;

// Actions of the tutorials, which the layout calls when a spot is shown or clicked.
public partial class KQ_TutorialCtrl
{
    // The ID of a person in town is this plus their KQ_ContentsMoveNPCType.
    private const int FirstNpcID = 20000;

    private const int ArenaStageID = 10010100;

    // After this many seconds, the player can move again even if they have not reached the person.
    private const float MaxWalkSeconds = 15;

    // Item that the player may use up for free in the tutorial about items. The index is the hero's slot.
    private static readonly IReadOnlyList<int> m_vTutorialItemIDs = [400110, 401004, 410004];

    [Needed]
    public KQ_SceneLoader m_vSceneLoader = null!;

    /// <summary>Shows the free item. It covers the list of the player's own items.</summary>
    [Needed]
    public KQ_ItemCtrl m_vMaterialCTRL = null!;

    // Skill that the tutorial about skills raises.
    private KQ_CharSkillBase? m_vSelectSkill;

    private static KQ_InventoryUI? Inventory => CurrentScreen as KQ_InventoryUI;

    /// <summary>Clicks the button of the screen at which a spot points.</summary>
    public void Press(TutorialSpot vSpot) => vSpot.Found.OrNull()?.Owner.Find<Button>().OrNull()?.OnClick();

    /// <summary>
    /// Leads the player's character to a person in town. The player cannot do anything else until they have arrived.
    /// </summary>
    public void MoveTo()
    {
        var iNpcID = Step?.a_iNpcID ?? 0;
        if (iNpcID < FirstNpcID || CurrentScreen is not KQ_SquareUI vTown)
            return;

        vTown.Start(BlockInputWhileWalking(vTown));
        vTown.MoveToNPC((KQ_ContentsMoveNPCType)(iNpcID - FirstNpcID));
    }

    /// <summary>Points at a stage on the world map.</summary>
    public void PointAtStage(int iStageID)
    {
        var vStageButton = (CurrentScreen as KQ_StageUI).OrNull()?.GetCurrentStageCtrl(iStageID);
        a_vSpot.OrNull()?.Found = vStageButton.OrNull()?.Owner.Get<Widget>();
    }

    /// <summary>Starts the selected stage. During a tutorial, it costs nothing.</summary>
    public void DoStartStage() =>
        CurrentScreen?.StartWithInputLocked(
            Account.DoAPI_STAGE_START(
                KQ_ResMGR.a_inst.a_iCurrentStageID,
                bTutorial: true,
                onFinish: CreateEventDelegate(this, nameof(OnAPIComplete))
            )
        );

    public void OnAPIComplete() => FinishStepAndLoadStage(KQ_ResMGR.a_inst.a_iCurrentStageID);

    public void OnCloakSlot() => Inventory.OrNull()?.OnCloakSlotDetail();

    public void OnGrowCloak()
    {
        Inventory.OrNull()?.OnGrowCloak();
        OnNEXT();
    }

    /// <summary>Creates the item that the player may use up for free in the tutorial about items.</summary>
    public static KQ_GearItem? CreateFreeMaterial(byte btHeroSlot) =>
        KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(m_vTutorialItemIDs.ElementAtOrDefault(btHeroSlot)));

    /// <summary>Shows the free item in place of the player's own items.</summary>
    public void PickMaterial()
    {
        Inventory.OrNull()?.OnActiveItemScrollView(false);
        m_vMaterialCTRL.a_eUIType = KQ_EventUIType.growlist;
        var vItem = CreateFreeMaterial(Account.a_btSlotIndex);
        m_vMaterialCTRL.ResetITEM(vItem, KQ_InventoryIconType.small, bEnableDIFF: false);
    }

    /// <summary>Chooses the free item to level up the cape.</summary>
    public void OnMaterialChoice()
    {
        m_vMaterialCTRL.OnItemClick();
        OnNEXT();
    }

    /// <summary>Levels up the cape, and shows the player's own items again.</summary>
    public void StartGrowCloak()
    {
        Inventory.OrNull()?.OnActiveItemScrollView(true);
        Inventory.OrNull()?.OnTutorialItemGrow();
        OnNEXT();
    }

    /// <summary>Raises a skill. During the tutorial, this costs nothing.</summary>
    public void DoSkillUp()
    {
        if (m_vSelectSkill != null)
            Account.Start(Account.DoAPI_SKILL_STATUP(m_vSelectSkill, 0, KQ_AccountCtrl.PayGold, bTutorial: true));

        m_bTreated = true;
        OnNEXT();
    }

    /// <summary>Starts the daily dungeon.</summary>
    public void DoLordOfElemental()
    {
        OnNEXT();
        Scenes.Find<KQ_DayDungeonCtrl>().OrNull()?.Tutorial_startDaily();
    }

    /// <summary>
    /// Makes a copy of the player's own hero the opponent of the next arena match. The arena's menu then starts that
    /// match without payment.
    /// </summary>
    public void SetTutorialArena()
    {
        var vMenu = Scenes.Find<KQ_ArenaPrepareSubCtrl>();
        var vHero = Account.GetCharacterDB();
        if (vMenu == null || vHero == null)
            return;

        // The first place in the arena is for the player, the second one for the opponent.
        var vPlaces = vHero.GetStageDB(ArenaStageID)?.a_vStageData?.a_vStageBotData;
        if (vPlaces is not [_, var vPlace, ..])
            return;

        vMenu.IsTutorial = true;
        vMenu.a_vTutorialEnd = CreateEventDelegate(this, nameof(OnNEXT));
        KQ_ResMGR.a_inst.ClearBOTs();
        KQ_ResMGR.a_inst.AddBOT(
            new KQ_BOT
            {
                a_strBotNickName = Localization.Format("text_key_tutorial_character_bot", Account.a_strNickName),
                a_eBotClassType = (KQ_ClassType)vHero.a_iID,
                a_lBotExp = vHero.a_lEXP,
                a_eGearSet = vHero.a_eGearSetID,
                a_vBotITEMs = [.. vHero.a_vGEARs],
                a_vBOTSKILLs = [.. UsedSkillsOf(vHero).Select(KQ_SquareUI.CopyOf)],
                a_vBOTCOSTUMEs = [.. vHero.a_vCOSTUMEITEMs],
                a_vANCIENTs = [.. vHero.a_dicAncientForce.Values],
                a_vPosition = vPlace.a_vPosition,
                a_vRotation = vPlace.a_vRotation,
                a_eRelationType = vPlace.a_eRelation,
                a_fRange = vPlace.a_fRange,
            }
        );
    }

    /// <summary>Starts the arena match directly, without the payment in the menu.</summary>
    public void DoTutorialArenaStart() => FinishStepAndLoadStage(ArenaStageID);

    /// <summary>Returns the skills that a hero uses in a fight: equipped, basic and passive skills.</summary>
    private static IEnumerable<KQ_CharSkillBase> UsedSkillsOf(KQ_CharacterDB vHero) =>
        vHero.a_dicSKILLs.Values.Where(vSkill =>
            vHero.IsEquippedSkills(vSkill)
            || vSkill.GetSkillGROUP()
                is KQ_SkillGroup.Basic
                    or (>= KQ_SkillGroup.Passive_Attack and <= KQ_SkillGroup.Passive_Assistant)
        );

    /// <summary>
    /// Blocks all input until the character has arrived, which opens another screen, or for the longest time that a
    /// walk can take.
    /// </summary>
    private static IEnumerator BlockInputWhileWalking(KQ_SquareUI vTown)
    {
        vTown.EnableINPUT(false);
        vTown.a_isMoveTutorial = true;
        yield return Wait.UnscaledSeconds(MaxWalkSeconds);
        vTown.a_isMoveTutorial = false;
        vTown.EnableINPUT(true);
    }

    /// <summary>
    /// Ends the current step and loads a stage. The step must end first: loading destroys this object, and the tutorial
    /// would never be marked as finished.
    /// </summary>
    private void FinishStepAndLoadStage(int iStageID)
    {
        OnNEXT();
        var vStage = Account.GetCharacterDB()?.GetStageDB(iStageID)?.a_vStageData;
        if (vStage == null)
            return;

        KQ_ResMGR.a_inst.a_iCurrentStageID = iStageID;
        CurrentScreen?.EnableINPUT(false);
        m_vSceneLoader.SetTargetStage(vStage);
        m_vSceneLoader.LoadScene();
    }

    /// <summary>For the tutorial about skills, selects the skill that it raises, if the hero has learned it.</summary>
    private void InitSKILLs()
    {
        if (m_eTYPE != KQ_TutorialTYPE.Skill || CurrentScreen is not KQ_SkillUI vScreen)
            return;

        var vSkill = Account.GetCharacterDB()?.GetBySkillGroups(KQ_SkillGroup.Stun)?.FirstOrDefault();
        if (vSkill is not { a_IsLearning: true })
            return;

        m_vSelectSkill = vSkill;
        vScreen.a_vTutorialINITs.Run();
    }
}
