namespace Orvane.Game;

/// <summary>State of the switch for automatic potions.</summary>
public enum KQ_AutoPotionBtnState
{
    enable,
    disable,
}

/// <summary>State of the potion button.</summary>
public enum KQ_PotionBtnState
{
    enable,
    disable,
}

/// <summary>
/// Potion button of a stage. One press uses as many potions as the main character needs for full health.
/// </summary>
public class KQ_PotionCtrl : KQ_Component
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/InGame/in_game_potion";

    /// <summary>Action number of a potion in a request to the room.</summary>
    public const byte DefendAction = 3;

    /// <summary>If the room has not confirmed a potion after this many seconds, the player can press again.</summary>
    public const float AnswerSeconds = 5;

    // Value of a_btServiceablePotion for stages in which the player can use potions as often as they like.
    private const byte NoLimit = 255;

    // Below this percentage of health, an effect points out the button.
    private const float UrgentHPpercentage = 35;

    [TextKey]
    private const string ThresholdKey = "text_key_auto_potion_on";

    [TextKey]
    private const string SecondsKey = "text_key_ui_format_val_float";

    [TextKey]
    private const string QuantityKey = "text_key_ui_potion_consum_format";

    [TextKey]
    private const string SpentKey = "text_key_ui_potion_consum_limit";

    /// <summary>
    /// Both states of the switch for automatic potions. The index is a <see cref="KQ_AutoPotionBtnState"/>.
    /// </summary>
    public SceneObject?[]? m_vAutoPotionBTNs;

    /// <summary>Both states of the button. The index is a <see cref="KQ_PotionBtnState"/>.</summary>
    public SceneObject?[]? m_vPotionSTATEs;

    /// <summary>Number of potions that one press would use.</summary>
    public Label? m_vAvailablePotionQuantity;

    /// <summary>Remaining seconds until the next potion.</summary>
    public Label? m_vTimeCountLabel;

    /// <summary>Shows how much of the recharge time is left.</summary>
    public Sprite? m_vChargeGauge;

    /// <summary>
    /// Health in percent below which potions are used automatically. One label for each state of the switch.
    /// </summary>
    public Label?[]? m_vAutoPotionLabels;

    /// <summary>Number of potions that the account has.</summary>
    public Label? m_vHoldingValue;

    /// <summary>Points out the button when the main character is close to death and has potions.</summary>
    public SceneObject? m_vUrgentFX;

    /// <summary>
    /// Explains which key uses a potion. Shown with the effect until the player has used their first potion.
    /// </summary>
    public SceneObject? m_vLesson;

    /// <summary>Colour of both numbers: [0] if a press would do nothing, [1] if it would use potions.</summary>
    public Colour[] m_vFontCOLORs = [Colour.White, Colour.White];

    // Number of uses that are left in this stage, or NoLimit.
    private byte m_btCanUsePotion;
    private KQ_StageData? m_vStageDATA;
    private KQ_CharacterCtrl? m_vMainChar;
    private StageMode m_vMode = StageMode.Get(KQ_StageType.count);

    // Seconds until the next potion. After the last permitted use, a recharge brings all uses back.
    private float m_fCoolTime;
    private float m_fChargeTime;

    // True while the room has to confirm a use, the number of its potions, and when it was requested.
    private bool m_bUsingFlag;
    private int m_iUsingAmount;
    private float m_fAskedAt;

    // Identifies the requested use, so that the room does not charge it twice if the request is repeated.
    private int m_iRequestID;

    // PERF: The labels are updated in every frame, but formatted only if their text changes.
    private (int? Quantity, int Owned, string Language) m_vShownNumbers;
    private float m_fShownSeconds = -1;

    public KQ_ResMGR a_vResMGR => KQ_ResMGR.a_inst;

    [NotContent]
    public int a_iHavePotion
    {
        get => Account.a_iHPPotion;
        set => Account.a_iHPPotion = value;
    }

    /// <summary>
    /// Potions are used automatically if the health in percent falls below this value. 0 if the mode has no automatic
    /// potions.
    /// </summary>
    public double a_dAutoUseLimitHP => m_vMode.AutoPotion?.Below ?? 0;

    private bool IsWaiting => m_fCoolTime > 0 || m_fChargeTime > 0;

    private bool CanUse => !IsWaiting && a_iHavePotion > 0 && m_btCanUsePotion != 0;

    /// <summary>Number of potions for full health, or all potions if the account has fewer.</summary>
    private int NeededPotions
    {
        get
        {
            if (m_vMainChar.OrNull() is not { } vChar)
                return 0;

            var iMissingHealth = vChar.a_iMaxHP - vChar.a_iHP;
            var fPotions = iMissingHealth / KQ_FormulaData.GetRecoveryAmountPerPotion();
            return Math.Min((int)MathF.Ceiling(fPotions), a_iHavePotion);
        }
    }

    /// <summary>
    /// Prepares the button for a stage and its main character. Hides it if the stage allows no potions.
    /// </summary>
    public void ResetCTRL(KQ_StageData? vStageDATA, KQ_CharacterCtrl? vMainChar)
    {
        if (vStageDATA == null || !vMainChar.Exists())
        {
            Owner.SetActive(false);
            return;
        }

        m_vStageDATA = vStageDATA;
        m_vMainChar = vMainChar;
        m_vMode = StageMode.Get(vStageDATA);
        var btAllowed = vStageDATA.a_btServiceablePotion;
        if (m_vMode is NoStage || btAllowed == 0)
        {
            Owner.SetActive(false);
            return;
        }

        // Each use takes at least one potion, so the player can't have more uses than potions.
        var iUses = Math.Clamp(a_iHavePotion, 0, btAllowed);
        m_btCanUsePotion = btAllowed == NoLimit ? NoLimit : (byte)iUses;
        SetAutoPotionButtons();
        CalcAvailablePotion();
        ResetAutoPotionLimitLabel();
    }

    /// <summary>Shows whether automatic potions are on or off, or no switch at all if the mode has none.</summary>
    public void SetAutoPotionButtons() =>
        m_vAutoPotionBTNs.ShowOnly(
            m_vMode.AutoPotion switch
            {
                { On: true } => (int)KQ_AutoPotionBtnState.enable,
                { On: false } => (int)KQ_AutoPotionBtnState.disable,
                null => -1,
            }
        );

    /// <summary>Switches automatic potions on or off for all stages of this mode, and saves the choice.</summary>
    public void SwitchAutoUse(bool bOn)
    {
        a_vResMGR.SaveAutoUsePotionState(m_vMode.Type, bOn ? 1 : 0);
        SetAutoPotionButtons();
    }

    /// <summary>Shows below which percentage of health potions are used automatically.</summary>
    public void ResetAutoPotionLimitLabel()
    {
        if (m_vMode.AutoPotion == null)
            return;

        foreach (var vLabel in m_vAutoPotionLabels ?? [])
            ResetFormatKEY(vLabel, ThresholdKey, (int)a_dAutoUseLimitHP);
    }

    /// <summary>
    /// Uses potions if the main character needs some and may use them now. In a stage with a room, this only sends a
    /// request: the potions are used up and heal when the room confirms it.
    /// </summary>
    public void DoUsingPotion()
    {
        if (KQ_UIBase.a_vCurrentUI is not KQ_PlayUI vStage || m_vMainChar.OrNull() is not { } vChar)
            return;

        var isWaitingForRoom = m_bUsingFlag;
        if (!CanUse || isWaitingForRoom || !CanBeHealed(vChar))
            return;

        m_bUsingFlag = true;
        m_iUsingAmount = NeededPotions;
        m_fAskedAt = Time.UnscaledNow;
        if (vStage.a_bUseNET)
        {
            // The time identifies this use, so that the room does not charge a repeated request again.
            m_iRequestID = unchecked((int)(Account.GetServerDateNow().Ticks / TimeSpan.TicksPerMillisecond));
            RequestPotion(vChar);
        }
        else
        {
            HealWithoutRoom(vChar);
        }
    }

    private static bool CanBeHealed(KQ_CharacterCtrl vChar)
    {
        // IsDie: no health left. IsDead: the death has begun, which can be later.
        var isAlive = !vChar.IsDie() && !vChar.IsDead();
        return isAlive && vChar.a_iHP < vChar.a_iMaxHP;
    }

    private void HealWithoutRoom(KQ_CharacterCtrl vChar)
    {
        var iRestoredHealth = UsingPotionResponse();
        if (iRestoredHealth > 0)
        {
            // These potions are charged with the result of the run. A room charges them at once, so they are not
            // counted there.
            Account.a_iUsePotionCount += m_iUsingAmount;
            vChar.UsePotion(iRestoredHealth);
        }
    }

    /// <summary>
    /// Called when the client is back in its room. Repeats an unconfirmed request, because it or its confirmation may
    /// have been lost.
    /// </summary>
    public void OnLoginGameSession()
    {
        if (m_bUsingFlag && m_vMainChar.OrNull() is { } vChar)
            RequestPotion(vChar);
    }

    /// <summary>
    /// Takes the potions from the account and starts the wait until the next use. Returns the health that they restore,
    /// or 0 if none could be used.
    /// </summary>
    public int UsingPotionResponse()
    {
        m_bUsingFlag = false;
        if (a_iHavePotion < 1 || m_btCanUsePotion == 0)
            return 0;

        // The stage limits how often the player uses potions, and not how many they take each time.
        if (m_btCanUsePotion != NoLimit)
            m_btCanUsePotion--;

        m_iUsingAmount = Math.Min(m_iUsingAmount, a_iHavePotion);
        a_iHavePotion -= m_iUsingAmount;
        StartWait();

        a_vResMGR.SaveHasUsedPotion();
        var iRestoredHealth = RestoredHealth(m_iUsingAmount);

        // Shows the new number of potions.
        if (iRestoredHealth > 0)
            CalcAvailablePotion();

        return iRestoredHealth;
    }

    /// <summary>Shows how many potions one press would use, and how many the account has.</summary>
    public void CalcAvailablePotion()
    {
        if (m_vStageDATA == null)
            return;

        var hasUsesLeft = m_vStageDATA.a_btServiceablePotion == NoLimit || m_btCanUsePotion > 0;

        // Null means that the stage allows no more potions.
        int? iQuantity = hasUsesLeft ? NeededPotions : null;

        var bWouldUsePotions = !IsWaiting && iQuantity > 0;
        var vColour = m_vFontCOLORs[bWouldUsePotions ? 1 : 0];
        m_vAvailablePotionQuantity.OrNull()?.Colour = vColour;
        m_vHoldingValue.OrNull()?.Colour = vColour;

        var vNumbers = (iQuantity, a_iHavePotion, Localization.Language);
        if (vNumbers != m_vShownNumbers)
        {
            m_vShownNumbers = vNumbers;
            ResetWealth(m_vHoldingValue, a_iHavePotion);
            ShowQuantity(iQuantity);
        }
    }

    /// <summary>Shows how many potions one press would use.</summary>
    private void ShowQuantity(int? iQuantity)
    {
        if (iQuantity == null)
            ResetFormatKEY(m_vAvailablePotionQuantity, PlainValueKey, new LocalizedText(SpentKey));
        else
            ResetFormatKEY(m_vAvailablePotionQuantity, QuantityKey, iQuantity);
    }

    public void DisablePotionBTN(bool bDisable) =>
        m_vPotionSTATEs.ShowOnly((int)(bDisable ? KQ_PotionBtnState.disable : KQ_PotionBtnState.enable));

    /// <summary>
    /// Uses potions when the player presses their key or the hero needs them automatically, and updates the button.
    /// </summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        CheckUnconfirmedUse();

        var isKeyPressed = Input.WasPressed("Potion") && KQ_JoystickCtrl.a_bEnableKeyINPUT;
        if (WantsAutoUse() || isKeyPressed)
            DoUsingPotion();

        UpdateWait();
        CalcAvailablePotion();
        DisablePotionBTN(!CanUse);

        bool isUrgent = CanUse && m_vMainChar.OrNull() is { a_iHP: > 0, a_fHPpercentage: < UrgentHPpercentage };
        m_vUrgentFX.OrNull()?.SetActive(isUrgent);
        m_vLesson.OrNull()?.SetActive(isUrgent && !a_vResMGR.a_bHasUsedPotion);
    }

    private static int RestoredHealth(int iPotions) => (int)(iPotions * KQ_FormulaData.GetRecoveryAmountPerPotion());

    /// <summary>
    /// Lets the player press again if the room does not confirm a request in time. The time does not count while the
    /// client is reconnecting, because the request is then repeated.
    /// </summary>
    private void CheckUnconfirmedUse()
    {
        var vRoom = KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM);
        var isReconnecting = vRoom is { a_bReady: false, a_iGroupID: > 0 };
        if (isReconnecting)
            m_fAskedAt = Time.UnscaledNow;

        if (Time.UnscaledNow - m_fAskedAt >= AnswerSeconds)
            m_bUsingFlag = false;
    }

    /// <summary>
    /// Starts the wait after a use, which is usually a short cooldown. After the last use, and after each use of
    /// unlimited potions, it is the recharge time, if the stage has one.
    /// </summary>
    private void StartWait()
    {
        m_fChargeTime = 0;
        m_fCoolTime = 0;

        var fRecharge = m_vStageDATA?.a_fRechargePotionTime ?? 0;
        var isUnlimited = m_btCanUsePotion == NoLimit;
        var isLastUse = m_btCanUsePotion == 0;
        var bNeedsRecharge = isUnlimited || isLastUse;
        if (bNeedsRecharge && fRecharge > 0)
        {
            m_fChargeTime = fRecharge;
            return;
        }

        // If the stage has no recharge time, there are no more potions after the last use.
        if (isLastUse)
            return;

        // A negative recharge time means that unlimited potions need no wait at all.
        if (isUnlimited && fRecharge < 0)
            return;

        m_fCoolTime = KQ_FormulaData.GetPotionBasicCoolTime();
    }

    /// <summary>Counts down the cooldown and the recharge. A finished recharge brings all uses back.</summary>
    private void UpdateWait()
    {
        if (m_fCoolTime > 0)
            m_fCoolTime = UpdateCountdown(m_fCoolTime);

        if (m_fChargeTime > 0 && m_vStageDATA != null)
        {
            m_fChargeTime = UpdateCountdown(m_fChargeTime);
            m_vChargeGauge.OrNull()?.Fill = m_fChargeTime / m_vStageDATA.a_fRechargePotionTime;

            // m_btCanUsePotion is the number of uses that are left.
            if (m_fChargeTime <= 0)
                m_btCanUsePotion = m_vStageDATA.a_btServiceablePotion;
        }
    }

    /// <summary>
    /// Asks the room to confirm the use. The request has the form of a hit, so most of its fields have another meaning
    /// here.
    /// </summary>
    private void RequestPotion(KQ_CharacterCtrl vChar)
    {
        m_fAskedAt = Time.UnscaledNow;

        var btDatabaseOfAccount = byte.TryParse(Account.a_strGameDB, out var btNumber) ? btNumber : default;
        var iPotions = m_iUsingAmount;
        vChar.SendCS_DEFEND_REQ(
            DefendAction,
            btAttackType: btDatabaseOfAccount,
            lAttackHost: iPotions,
            iDamage: RestoredHealth(iPotions),
            btTeam: vChar.a_vTeam,
            // A request contains its values only if it also has types. Here, the type has no meaning.
            DamageType: [0],
            DamageValue: [m_iRequestID],
            fFreeFightAttackRate: 0,
            bSendNOW: false
        );
    }

    /// <summary>True if automatic potions are on and the main character's health is below their limit.</summary>
    private bool WantsAutoUse()
    {
        var isSwitchedOn = m_vAutoPotionBTNs.At((int)KQ_AutoPotionBtnState.enable).OrNull() is { Active: true };
        if (!isSwitchedOn || a_dAutoUseLimitHP <= 0 || m_vMainChar.OrNull() is not { } vChar)
            return false;

        return vChar.a_fHPpercentage < a_dAutoUseLimitHP;
    }

    /// <summary>Shows the remaining seconds, and returns how many are left after this frame.</summary>
    private float UpdateCountdown(float fSeconds)
    {
        var fTenths = MathF.Round(fSeconds, 1);
        if (fTenths != m_fShownSeconds)
        {
            m_fShownSeconds = fTenths;
            ResetFormatKEY(m_vTimeCountLabel, SecondsKey, fTenths);
        }

        var fLeft = MathF.Max(0, fSeconds - Time.Delta);
        m_vTimeCountLabel.OrNull()?.Owner.SetActive(fLeft > 0);
        return fLeft;
    }
}
