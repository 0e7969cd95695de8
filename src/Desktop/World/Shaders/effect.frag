in vec2 vUv;
in vec4 vColor;
out vec4 result;

uniform sampler2D picture;

void main() {
    result = texture(picture, vUv) * vColor;

    // What flares up before the subject leaves him in sight, but for what lies at his feet.
    if (gl_FragCoord.z < SUBJECT_FRONT) {
        vec2 aside = (gl_FragCoord.xy - SUBJECT) / SUBJECT_RADIUS * vec2(SUBJECT_SLIMNESS, 1.0);
        float standing = smoothstep(0.0, 0.15, (gl_FragCoord.y - SUBJECT_FEET) / SUBJECT_RADIUS);
        result *= 1.0 - 0.88 * standing * (1.0 - smoothstep(0.4, 0.9, length(aside)));
    }
}
