namespace Orvane.Game;

public partial class KQ_PatchUI
{
    /// <summary>
    /// Downloads a damaged file of the data folder again, while the player is on another screen. If that fails, the
    /// file stays as it is.
    /// </summary>
    public sealed class Repair(string path)
    {
        /// <summary>Web address of the file, or null until the service has named it.</summary>
        private string? address;

        /// <summary>Asks the service where the file is, and downloads it.</summary>
        /// <param name="host">The component on which this coroutine was started.</param>
        public IEnumerator Run(Component host)
        {
            // Web calls get their replies only while there is a screen.
            if (KQ_APICtrl.GetURL() == null || !a_vCurrentUI.Exists())
                yield break;

            // For version 0, the service lists all files.
            yield return KQ_APICtrl.ExecAPI(
                KQ_API.kq_get_patch_list,
                new Callback(this, nameof(OnList)),
                0,
                KQ_ResMGR.a_iMainVersion,
                KQ_ResMGR.a_iSubVersion
            );

            // OnList has set the address, unless the service does not know the file.
            if (address == null)
                yield break;

            using var vRequest = new KQ_WWW(address);
            var vTimeout = host.Start(CheckAlive(vRequest));
            yield return vRequest.WaitForWWW();
            vTimeout.Stop();
            string strDataFolder = KQ_ResMGR.a_strDataPath;
            if (!vRequest.a_bERROR && vRequest.a_vBytes is { } vPacked)
                yield return Job.Run(() => Unpack(vPacked, path, strDataFolder));
        }

        /// <summary>Finds the file in the list of the service.</summary>
        public void OnList(JsonNode? vData, bool bError, string? strError)
        {
            string strFullPath = Path.GetFullPath(path);

            // The list begins with the oldest version, so the last row with this path is the newest.
            var vFile = vData?.Rows("table1").LastOrDefault(vRow => GetLocalPath(vRow) == strFullPath);
            if (!IsSuccess(vData, bError) || vFile == null)
                return;

            if (FindFileFolder(vData?["table0"]?[0]) is { } strFolder)
                address = strFolder + EscapeURL(KQ_JSONCtrl.Get(vFile, "strRemotePath", ""));
        }

        private static string? GetLocalPath(JsonNode vRow) =>
            Storage.Resolve(KQ_ResMGR.a_strDataPath + "/", KQ_JSONCtrl.Get(vRow, "strLocalPath", ""));
    }
}
