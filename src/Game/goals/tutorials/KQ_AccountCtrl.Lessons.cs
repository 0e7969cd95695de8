using static Orvane.Game.KQ_TutorialTYPE;

namespace Orvane.Game;

// Tells the service which tutorials the player has finished.
public partial class KQ_AccountCtrl
{
    /// <summary>
    /// Returns true for tutorials that end after their last step. All other tutorials end later, when the player has
    /// fought in a stage, or has levelled up an item or a skill. The service notices this by itself.
    /// </summary>
    public static bool EndsWithItsSteps(KQ_TutorialTYPE eTYPE) =>
        eTYPE is Suppression or Raid or Arena or Battlefield or Guild;

    /// <summary>
    /// Tells the service that the player has finished a tutorial, so that it does not begin again after a restart.
    /// Other calls do not wait for this.
    /// </summary>
    public IEnumerator DoAPI_LESSON_LEARNED(KQ_TutorialTYPE eTYPE)
    {
        if (EndsWithItsSteps(eTYPE))
            yield return SendWithoutWaiting(nameof(OnAPI_LESSON_LEARNED), (byte)eTYPE);
    }

    [AddsCall(StepRoute.Direct, "kq_lesson_learned", "TOKEN lAccNo btType")]
    public void OnAPI_LESSON_LEARNED(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!IsValidReply(vRESULT, bERROR))
        {
            Log.Warning(
                "This tutorial will begin again later, because the service could not be told that it is " + "finished."
            );
        }
    }
}
