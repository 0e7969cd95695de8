namespace Orvane.Game;

/// <summary>Holds the three groups of options and gives every control an operation to call.</summary>
public class KQ_SettingBase : KQ_Component
{
    [TextKey]
    protected const string m_strCancelKEY = "text_key_ui_cancel";

    [TextKey]
    private const string CacheOnKey = "text_key_ui_usecache_check";

    [TextKey]
    private const string CacheDeleteKey = "text_key_ui_usecache_delete_check";

    /// <summary>The controls for graphics, potions and play.</summary>
    public KQ_GameSetup m_vGameSetup = new();

    /// <summary>The controls for music, effects and the device.</summary>
    public KQ_DeviceSetup m_vDeviceSetup = new();

    /// <summary>The labels and buttons of the account.</summary>
    public KQ_GeneralCheck m_vGeneralCheckup = new();

    /// <summary>The area, if one is given, lets go of the touch that is on it.</summary>
    public void GraphicQualityApply(TouchArea? vCloseCollider)
    {
        m_vGameSetup.GraphicQualityApply();
        if (vCloseCollider.Exists())
        {
            vCloseCollider.Enabled = false;
            vCloseCollider.Enabled = true;
        }
    }

    public void GraphicQualityDecrease() => m_vGameSetup.GraphicQualityDecrease();

    public void GraphicQualityChange() => m_vGameSetup.GraphicQualityChange();

    public void GraphicQualityIncrease() => m_vGameSetup.GraphicQualityIncrease();

    /// <summary>The button that applies the first step must not draw the frame away from the second.</summary>
    public void StayAt(SceneObject vButton) => FocusOrder.MoveFocusTo(vButton);

    public void SuppressionAutoUsePotionChange() => m_vGameSetup.SuppressionAutoUsePotionChange();

    public void SuppressionAutoUsePotionIncrease() => m_vGameSetup.SuppressionAutoUsePotionIncrease();

    public void SuppressionAutoUsePotionDecrease() => m_vGameSetup.SuppressionAutoUsePotionDecrease();

    public void BattleFieldAutoUsePotionChange() => m_vGameSetup.BattleFieldAutoUsePotionChange();

    public void BattleFieldAutoUsePotionIncrease() => m_vGameSetup.BattleFieldAutoUsePotionIncrease();

    public void BattleFieldAutoPotionDecrease() => m_vGameSetup.BattleFieldAutoUsePotionDecrease();

    public void HelmetHide() => m_vGameSetup.HelmetHide();

    public void Controller() => m_vGameSetup.Controller();

    public void RealTimeDuelInvite() => m_vGameSetup.RealTimeDuelInvite();

    public void ShowNaverCafeApp() => m_vGameSetup.ControlNaverCafeApp();

    public void GameSoundChange() => m_vGameSetup.GameSoundCange();

    public void GameSoundIncrease() => m_vGameSetup.GameSoundIncrease();

    public void GameSoundDecrease() => m_vGameSetup.GameSoundDecrease();

    public void BgmDecrease() => m_vDeviceSetup.BackGroundMusicDecrease();

    public void BgmChange() => m_vDeviceSetup.BackGroundMusicChange();

    public void BgmIncrease() => m_vDeviceSetup.BackGroundMusicIncrease();

    public void SoundDecrease() => m_vDeviceSetup.SoundDecrease();

    public void SoundChange() => m_vDeviceSetup.SoundChange();

    public void SoundIncrease() => m_vDeviceSetup.SoundIncrease();

    public void ChangeVibration() => m_vDeviceSetup.ChangeVibration();

    public void ChangeAutoExpeditionVibration() => m_vDeviceSetup.ChangeAutoExpeditionVibration();

    public void ChangeScreenAutoOFF() => m_vDeviceSetup.ChangeScreenAutoOFF();

    public void CustomerCenterLink(KQ_UrlCtrl? vLink) => m_vGeneralCheckup.CustomerCenterLink(vLink);

    /// <summary>What a coupon brings arrives by mail.</summary>
    public void CouponRegist(KQ_UrlCtrl? vLink) =>
        m_vGeneralCheckup.CouponRegist(vLink, [CreateEventDelegate(this, nameof(RefreshMail))]);

    public void RefreshMail() => StartOnScreen(Account.DoAPI_LOAD_MAIL(null));

    public void UseCacheChange()
    {
        var bOn = m_vGeneralCheckup.UseCacheChange();
        var bStored = Directory.Exists(KQ_ResMGR.a_strWebCachePath);
        if (bOn && !bStored && m_vGeneralCheckup.m_bUseCacheWarning)
            CurrentScreen?.ShowMessage(Localization.Get(CacheOnKey));
        else if (!bOn && bStored)
            UseCacheDeleteMessageBox();

        m_vGeneralCheckup.m_bUseCacheWarning = true;
    }

    public void UseCacheDeleteMessageBox()
    {
        var vDelete = CreateEventDelegate(this, nameof(UseCacheDeleteCheck), true);
        var vKeep = CreateEventDelegate(this, nameof(UseCacheDeleteCheck), false);
        CurrentScreen?.AskToConfirm(Localization.Get(CacheDeleteKey), vDelete, onNo: vKeep);
    }

    public void UseCacheDeleteCheck(bool bDelete)
    {
        if (bDelete)
        {
            Storage.Try("delete the cached pictures", () =>
                Directory.Delete(KQ_ResMGR.a_strWebCachePath, recursive: true)
            );
        }
        else
        {
            m_vGeneralCheckup.KeepCache();
        }
    }

    public void IsYetReady() => CurrentScreen?.IsYetReady();

    /// <summary>A web call must not end halfway because the popup is closed.</summary>
    protected static void StartOnScreen(IEnumerator vCall) => CurrentScreen?.Start(vCall);

    protected override void OnCreate()
    {
        base.OnCreate();
        m_vGameSetup.ShowNaverCafeOption();
    }
}
