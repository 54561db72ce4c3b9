import { storeRoutes } from '@/media/upload'
import { type Clip, storeClip } from '@/media/upload/clips'
import { hasPoints } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { parseJson } from '@/works/records'
import { editNames, type EditName, optionsText, usualOptions } from './edits'

export const videoEdit = defineStudio({
  form: {
    edit: 'ai_subtitle' as EditName,
    options: usualOptions,
    /** A file of the phone goes up with the submit. */
    clip: [] as Clip[],
    source: 'upload' as 'upload' | 'works',
  },
  projects: ['video_edit'],
  takes: {
    given(form, { clips, task_type, edit_options }) {
      const edit = editNames.find((name) => name === task_type)
      if (edit) Object.assign(form, { edit, options: { ...form.options, ...parseJson(edit_options) } })
      form.clip = clips
    },
  },

  job({ edit, options, clip: [clip] }, prices) {
    return {
      // What the tenant's list leaves out is free, but only once the list is there.
      price: prices.isKnown ? prices.price(['video_edit', 'action', edit], 0) : undefined,
      checks: [!clip && '请先选择视频', hasPoints],
      request: async (signal) => ({
        method: 'VideoEdit.CreateTask',
        body: {
          task_type: edit,
          video_url: await storeClip(clip!, { route: storeRoutes.videoEdit, signal }),
          subtitle_style: options.subtitle_style,
          edit_options: optionsText(edit, options),
        },
        silent: true,
      }),
      failed: '创建失败',
      success: { toast: '已提交', ending: 'works' },
      // The list of all videos leaves edits out.
      works: { nav: 'works', tab: 'video_edit' },
      report: {
        module_code: 'video_edit',
        module_title: '视频编辑',
        module_icon: '✂️',
        query_api: 'VideoEdit.queryTask',
      },
    }
  },
})
