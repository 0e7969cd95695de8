namespace Orvane.Game;

/// <summary>
/// Contains the three groups of options. Layouts can only call methods of a component, so this class has one for each
/// control and passes the call on to the group.
/// </summary>
public class KQ_SettingBase : KQ_Component
{
    [TextKey]
    protected const string m_strCancelKEY = "text_key_ui_cancel";

    [TextKey]
    private const string CacheOnKey = "text_key_ui_usecache_check";

    [TextKey]
    private const string CacheDeleteKey = "text_key_ui_usecache_delete_check";

    /// <summary>The options for graphics, potions and controls.</summary>
    public KQ_GameSetup m_vGameSetup = new();

    /// <summary>The options for music, sound effects and the device.</summary>
    public KQ_DeviceSetup m_vDeviceSetup = new();

    /// <summary>The version, and the options for the account.</summary>
    public KQ_GeneralCheck m_vGeneralCheckup = new();

    /// <summary>Changes to the graphics quality that the slider shows.</summary>
    /// <param name="vCloseCollider">A button that is released if the player is pressing it.</param>
    public void GraphicQualityApply(TouchArea? vCloseCollider)
    {
        m_vGameSetup.GraphicQualityApply();
        if (vCloseCollider.Exists())
        {
            // Switching the area off and on ends the touch.
            vCloseCollider.Enabled = false;
            vCloseCollider.Enabled = true;
        }
    }

    public void GraphicQualityDecrease() => m_vGameSetup.GraphicQualityDecrease();

    public void GraphicQualityChange() => m_vGameSetup.GraphicQualityChange();

    public void GraphicQualityIncrease() => m_vGameSetup.GraphicQualityIncrease();

    /// <summary>
    /// Keeps the keyboard focus on a plus or minus button. Otherwise the focus would move to the apply button, which
    /// appears at the first change.
    /// </summary>
    public void KeepFocusOn(SceneObject vButton) => FocusOrder.MoveFocusTo(vButton);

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

    /// <summary>
    /// Opens the web page for coupons. Loads the mail again when the page closes, because rewards arrive by mail.
    /// </summary>
    public void CouponRegist(KQ_UrlCtrl? vLink) =>
        m_vGeneralCheckup.CouponRegist(vLink, [CreateEventDelegate(this, nameof(RefreshMail))]);

    public void RefreshMail() => StartOnScreen(Account.DoAPI_LOAD_MAIL(null));

    /// <summary>
    /// Saves whether pictures from the web are cached. If the player has switched the cache off, asks whether to delete
    /// the pictures.
    /// </summary>
    public void UseCacheChange()
    {
        var bIsOn = m_vGeneralCheckup.UseCacheChange();
        var bHasPictures = Directory.Exists(KQ_ResMGR.a_strWebCachePath);
        if (bIsOn && !bHasPictures && m_vGeneralCheckup.m_bUseCacheWarning)
            CurrentScreen?.ShowMessage(Localization.Get(CacheOnKey));
        else if (!bIsOn && bHasPictures)
            UseCacheDeleteMessageBox();

        m_vGeneralCheckup.m_bUseCacheWarning = true;
    }

    public void UseCacheDeleteMessageBox()
    {
        var vDelete = CreateEventDelegate(this, nameof(UseCacheDeleteCheck), true);
        var vKeep = CreateEventDelegate(this, nameof(UseCacheDeleteCheck), false);
        CurrentScreen?.AskToConfirm(Localization.Get(CacheDeleteKey), vDelete, onNo: vKeep);
    }

    /// <summary>Deletes the cached pictures, or switches the cache on again if the player wants to keep them.</summary>
    public void UseCacheDeleteCheck(bool bDelete)
    {
        if (!bDelete)
        {
            m_vGeneralCheckup.KeepCache();
            return;
        }

        Storage.Try("delete the cached pictures", () => Directory.Delete(KQ_ResMGR.a_strWebCachePath, recursive: true));
    }

    public void IsYetReady() => CurrentScreen?.IsYetReady();

    /// <summary>Starts a web call on the screen, so that it continues if the player closes this popup.</summary>
    protected static void StartOnScreen(IEnumerator vCall) => CurrentScreen?.Start(vCall);

    protected override void OnCreate()
    {
        base.OnCreate();
        m_vGameSetup.ShowNaverCafeOption();
    }
}
