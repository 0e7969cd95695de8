namespace Orvane.Game;

public partial class KQ_PatchUI
{
    /// <summary>Downloads one file of the data folder anew, without a screen. When that fails, the file stays as it is.</summary>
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
                KQ_API.kq_get_patch_list, new Callback(this, nameof(OnList)), 0, KQ_ResMGR.a_iMainVersion, KQ_ResMGR.a_iSubVersion);
            if (address == null)
                yield break;

            using var request = new KQ_WWW(address);
            var watchdog = host.Start(CheckAlive(request));
            yield return request.WaitForWWW();
            watchdog.Stop();
            if (!request.a_bERROR && request.a_vBytes is { } packed)
                yield return Unpack(packed, path);
        }

        public void OnList(JsonNode? vData, bool bError, string? strError)
        {
            var file = vData?.Rows("table1").LastOrDefault(row =>
                Storage.Resolve(KQ_ResMGR.a_strDataPath + "/", KQ_JSONCtrl.Get(row, "strLocalPath", "")) == Path.GetFullPath(path));
            if (Succeeded(vData, bError) && file != null && FileFolderOf(vData?["table0"]?[0]) is { } folder)
                address = folder + EscapeURL(KQ_JSONCtrl.Get(file, "strRemotePath", ""));
        }
    }
}
