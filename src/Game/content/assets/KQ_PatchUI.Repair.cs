namespace Orvane.Game;

public partial class KQ_PatchUI
{
    /// <summary>
    /// Downloads one file of the data folder anew, without a screen. When that fails, the file stays as it is.
    /// </summary>
    public sealed class Repair(string path)
    {
        private string? address;

        /// <summary>The routine must be started on that component.</summary>
        public IEnumerator Run(Component host)
        {
            // The channel hands its answers over only while there is a screen.
            if (KQ_APICtrl.GetURL() == null || !a_vCurrentUI.Exists())
                yield break;

            // Version 0 lists every file.
            yield return KQ_APICtrl.ExecAPI(
                KQ_API.kq_get_patch_list,
                new Callback(this, nameof(OnList)),
                0,
                KQ_ResMGR.a_iMainVersion,
                KQ_ResMGR.a_iSubVersion
            );
            if (address == null)
                yield break;

            using var vRequest = new KQ_WWW(address);
            var vWatchdog = host.Start(CheckAlive(vRequest));
            yield return vRequest.WaitForWWW();
            vWatchdog.Stop();
            var strFolder = KQ_ResMGR.a_strDataPath;
            if (!vRequest.a_bERROR && vRequest.a_vBytes is { } vPacked)
                yield return Job.Run(() => Unpack(vPacked, path, strFolder));
        }

        public void OnList(JsonNode? vData, bool bError, string? strError)
        {
            var vFile = vData
                ?.Rows("table1")
                .LastOrDefault(vRow =>
                    Storage.Resolve(KQ_ResMGR.a_strDataPath + "/", KQ_JSONCtrl.Get(vRow, "strLocalPath", ""))
                    == Path.GetFullPath(path)
                );
            if (Succeeded(vData, bError) && vFile != null && FileFolderOf(vData?["table0"]?[0]) is { } strFolder)
                address = strFolder + EscapeURL(KQ_JSONCtrl.Get(vFile, "strRemotePath", ""));
        }
    }
}
