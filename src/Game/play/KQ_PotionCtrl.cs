namespace Orvane.Game;

public enum KQ_AutoPotionBtnState
{
    enable,
    disable,
}

public enum KQ_PotionBtnState
{
    enable,
    disable,
}

/// <summary>The potion's button in a stage. One use drinks as many potions as fill the main character's life.</summary>
public class KQ_PotionCtrl : KQ_Component
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/InGame/in_game_potion";

    /// <summary>The action of a defend request that asks the room to confirm a use.</summary>
    public const byte DefendAction = 3;

    /// <summary>After so many seconds the room's answer counts as lost.</summary>
    public const float AnswerSeconds = 5;

    private const byte NoLimit = 255;
    private const float UrgentHPpercentage = 35;

    [TextKey]
    private const string ThresholdKey = "text_key_auto_potion_on";

    [TextKey]
    private const string SecondsKey = "text_key_ui_format_val_float";

    [TextKey]
    private const string QuantityKey = "text_key_ui_potion_consum_format";

    [TextKey]
    private const string SpentKey = "text_key_ui_potion_consum_limit";

    /// <summary>The switch for automatic use, by <see cref="KQ_AutoPotionBtnState"/>.</summary>
    public SceneObject?[]? m_vAutoPotionBTNs;

    /// <summary>The button's looks, by <see cref="KQ_PotionBtnState"/>.</summary>
    public SceneObject?[]? m_vPotionSTATEs;

    /// <summary>How many potions a use would take.</summary>
    public Label? m_vAvailablePotionQuantity;

    /// <summary>The seconds that are left of the cooldown or the recharge.</summary>
    public Label? m_vTimeCountLabel;

    /// <summary>Its fill is the share of the recharge that is left.</summary>
    public Sprite? m_vChargeGauge;

    /// <summary>The threshold of automatic use, on both sides of its switch.</summary>
    public Label?[]? m_vAutoPotionLabels;

    /// <summary>How many potions the account has.</summary>
    public Label? m_vHoldingValue;

    /// <summary>Points the button out to whoever is about to fall with a flask in his belt.</summary>
    public SceneObject? m_vUrgentFX;

    /// <summary>Shows him what to press as well, until he has drunk for the first time.</summary>
    public SceneObject? m_vLesson;

    /// <summary>The colour of both numbers while a use would do nothing, and while it would.</summary>
    public Colour[] m_vFontCOLORs = [Colour.White, Colour.White];

    private byte m_btCanUsePotion;
    private KQ_StageData? m_vStageDATA;
    private KQ_CharacterCtrl? m_vMainChar;
    private StageMode m_vMode = StageMode.Get(KQ_StageType.count);
    private float m_fCoolTime;
    private float m_fChargeTime;
    private bool m_bUsingFlag;
    private int m_iUsingAmount;
    private float m_fAskedAt;

    // Names the use that the room has been asked for, so that it can tell a repeated question from a new one.
    private int m_iAskedUse;

    // PERF: the labels are brought up to date in every frame, and formatted only when they would read differently.
    private (int? Quantity, int Owned, string Language) m_vShownNumbers;
    private float m_fShownSeconds = -1;

    public KQ_ResMGR a_vResMGR => KQ_ResMGR.a_inst;

    [NotContent]
    public int a_iHavePotion
    {
        get => Account.a_iHPPotion;
        set => Account.a_iHPPotion = value;
    }

    /// <summary>The percentage of life below which potions are drunk unasked.</summary>
    public double a_dAutoUseLimitHP => m_vMode.AutoPotion?.Below ?? 0;

    private bool IsWaiting => m_fCoolTime > 0 || m_fChargeTime > 0;

    private bool CanUse => !IsWaiting && a_iHavePotion > 0 && m_btCanUsePotion != 0;

    private int NeededPotions =>
        m_vMainChar.OrNull() is { } vChar
            ? Math.Min(
                (int)MathF.Ceiling((vChar.a_iMaxHP - vChar.a_iHP) / KQ_FormulaData.GetRecoveryAmountPerPotion()),
                a_iHavePotion
            )
            : 0;

    /// <summary>Hides the button where the stage allows no potions.</summary>
    public void ResetCTRL(KQ_StageData? vStageDATA, KQ_CharacterCtrl? vMainChar)
    {
        if (vStageDATA == null || !vMainChar.Exists())
        {
            Owner.SetActive(false);
            return;
        }

        (m_vStageDATA, m_vMainChar, m_vMode) = (vStageDATA, vMainChar, StageMode.Get(vStageDATA));
        var btAllowed = vStageDATA.a_btServiceablePotion;
        if (m_vMode is NoStage || btAllowed == 0)
        {
            Owner.SetActive(false);
            return;
        }

        m_btCanUsePotion = btAllowed == NoLimit ? NoLimit : (byte)Math.Clamp(a_iHavePotion, 0, btAllowed);
        SetAutoPotionButtons();
        CalcAvailablePotion();
        ResetAutoPotionLimitLabel();
    }

    public void SetAutoPotionButtons() =>
        m_vAutoPotionBTNs.ShowOnly(
            m_vMode.AutoPotion switch
            {
                { On: true } => (int)KQ_AutoPotionBtnState.enable,
                { On: false } => (int)KQ_AutoPotionBtnState.disable,
                null => -1,
            }
        );

    /// <summary>Switches automatic use for all stages of this kind, and stores the choice.</summary>
    public void SwitchAutoUse(bool bOn)
    {
        a_vResMGR.SaveAutoUsePotionState(m_vMode.Type, bOn ? 1 : 0);
        SetAutoPotionButtons();
    }

    /// <summary>Shows the threshold of automatic use as it is now.</summary>
    public void ResetAutoPotionLimitLabel()
    {
        for (var i = 0; m_vMode.AutoPotion != null && i < m_vAutoPotionLabels?.Length; i++)
            ResetFormatKEY(m_vAutoPotionLabels[i], ThresholdKey, (int)a_dAutoUseLimitHP);
    }

    /// <summary>
    /// In a stage that uses the network this only asks the room, whose answer counts the use and heals.
    /// </summary>
    public void DoUsingPotion()
    {
        if (
            KQ_UIBase.a_vCurrentUI is not KQ_PlayUI vStage
            || m_vMainChar.OrNull() is not { } vChar
            || vChar.IsDie()
            || vChar.IsDead()
            || !CanUse
            || m_bUsingFlag
            || vChar.a_iHP >= vChar.a_iMaxHP
        )
        {
            return;
        }

        (m_bUsingFlag, m_iUsingAmount, m_fAskedAt) = (true, NeededPotions, Time.UnscaledNow);
        if (vStage.a_bUseNET)
        {
            m_iAskedUse = unchecked((int)(Account.GetServerDateNow().Ticks / TimeSpan.TicksPerMillisecond));
            AskRoom(vChar);
        }
        else if (UsingPotionResponse() is > 0 and var iRestored)
        {
            // A room has taken its potions by now, and they must not be paid for again with a result.
            Account.a_iUsePotionCount += m_iUsingAmount;
            vChar.UsePotion(iRestored);
        }
    }

    /// <summary>
    /// The room is back. An answer that was due has been lost with the connection, if the question ever arrived.
    /// </summary>
    public void OnLoginGameSession()
    {
        if (m_bUsingFlag && m_vMainChar.OrNull() is { } vChar)
            AskRoom(vChar);
    }

    /// <summary>Takes the potions and answers the life that they give; 0 when nothing was used.</summary>
    public int UsingPotionResponse()
    {
        m_bUsingFlag = false;
        if (a_iHavePotion < 1 || m_btCanUsePotion == 0)
            return 0;

        if (m_btCanUsePotion != NoLimit)
            m_btCanUsePotion--;

        m_iUsingAmount = Math.Min(m_iUsingAmount, a_iHavePotion);
        a_iHavePotion -= m_iUsingAmount;
        (m_fCoolTime, m_fChargeTime) = (m_btCanUsePotion, m_vStageDATA?.a_fRechargePotionTime ?? 0) switch
        {
            (NoLimit or 0, > 0 and var fRecharge) => (0, fRecharge),
            (NoLimit, < 0) => (m_fCoolTime, m_fChargeTime),
            (0, _) => (0, 0),
            _ => (KQ_FormulaData.GetPotionBasicCoolTime(), 0f),
        };

        a_vResMGR.SaveHasUsedPotion();
        var iRestored = LifeOf(m_iUsingAmount);
        if (iRestored > 0)
            CalcAvailablePotion();

        return iRestored;
    }

    /// <summary>Shows what a use would take and what the account has.</summary>
    public void CalcAvailablePotion()
    {
        if (m_vStageDATA == null)
            return;

        int? iQuantity = m_vStageDATA.a_btServiceablePotion == NoLimit || m_btCanUsePotion > 0 ? NeededPotions : null;
        var vColour = m_vFontCOLORs[!IsWaiting && iQuantity > 0 ? 1 : 0];
        m_vAvailablePotionQuantity.OrNull()?.Colour = vColour;
        m_vHoldingValue.OrNull()?.Colour = vColour;

        var vNumbers = (iQuantity, a_iHavePotion, Localization.Language);
        if (vNumbers == m_vShownNumbers)
            return;

        m_vShownNumbers = vNumbers;
        ResetWealth(m_vHoldingValue, a_iHavePotion);
        if (iQuantity == null)
            ResetFormatKEY(m_vAvailablePotionQuantity, m_strValueKEY, new LocalizedText(SpentKey));
        else
            ResetFormatKEY(m_vAvailablePotionQuantity, QuantityKey, iQuantity);
    }

    public void DisablePotionBTN(bool bDisable) =>
        m_vPotionSTATEs.ShowOnly((int)(bDisable ? KQ_PotionBtnState.disable : KQ_PotionBtnState.enable));

    protected override void OnFrame()
    {
        base.OnFrame();
        if (KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM) is { a_bReady: false, a_iGroupID: > 0 })
            m_fAskedAt = Time.UnscaledNow;

        m_bUsingFlag &= Time.UnscaledNow - m_fAskedAt < AnswerSeconds;
        if (WantsAutoUse() || (Input.WasPressed("Potion") && KQ_JoystickCtrl.a_bEnableKeyINPUT))
            DoUsingPotion();

        if (m_fCoolTime > 0)
            m_fCoolTime = CountDown(m_fCoolTime);

        if (m_fChargeTime > 0 && m_vStageDATA != null)
        {
            m_fChargeTime = CountDown(m_fChargeTime);
            m_vChargeGauge.OrNull()?.Fill = m_fChargeTime / m_vStageDATA.a_fRechargePotionTime;
            m_btCanUsePotion = m_fChargeTime > 0 ? m_btCanUsePotion : m_vStageDATA.a_btServiceablePotion;
        }

        CalcAvailablePotion();
        DisablePotionBTN(!CanUse);
        bool bUrgent = CanUse && m_vMainChar.OrNull() is { a_iHP: > 0, a_fHPpercentage: < UrgentHPpercentage };
        m_vUrgentFX.OrNull()?.SetActive(bUrgent);
        m_vLesson.OrNull()?.SetActive(bUrgent && !a_vResMGR.a_bHasUsedPotion);
    }

    private static int LifeOf(int iPotions) => (int)(iPotions * KQ_FormulaData.GetRecoveryAmountPerPotion());

    private void AskRoom(KQ_CharacterCtrl vChar)
    {
        m_fAskedAt = Time.UnscaledNow;
        var btShard = byte.TryParse(Account.a_strGameDB, out var btNumber) ? btNumber : default;
        vChar.SendCS_DEFEND_REQ(
            DefendAction,
            btShard,
            m_iUsingAmount,
            LifeOf(m_iUsingAmount),
            vChar.a_vTeam,
            [0],
            [m_iAskedUse],
            0,
            false
        );
    }

    private bool WantsAutoUse() =>
        m_vAutoPotionBTNs.At((int)KQ_AutoPotionBtnState.enable).OrNull() is { Active: true }
        && a_dAutoUseLimitHP > 0
        && a_dAutoUseLimitHP > m_vMainChar.OrNull()?.a_fHPpercentage;

    /// <summary>Shows the seconds, and answers what this frame leaves of them.</summary>
    private float CountDown(float fSeconds)
    {
        if (MathF.Round(fSeconds, 1) is var fTenths && fTenths != m_fShownSeconds)
        {
            m_fShownSeconds = fTenths;
            ResetFormatKEY(m_vTimeCountLabel, SecondsKey, fTenths);
        }

        var fLeft = MathF.Max(0, fSeconds - Time.Delta);
        m_vTimeCountLabel.OrNull()?.Owner.SetActive(fLeft > 0);
        return fLeft;
    }
}
